/*
 * Asks the running home to offer firmware for a device's product, and prints the version that it
 * answers with.
 */
import { callHome } from './callHome.ts';
import type { HomeCommand } from './HomeCommand.ts';

export const firmwareCommands: Record<string, HomeCommand> = {
  firmware: {
    usage: [
      'firmware "Kitchen lamp" V1.1.1.110',
      'offers new firmware for its product; without a version, the next one',
    ],
    async run(name = '', version) {
      const path = `/firmware/${encodeURIComponent(name)}`;
      // Without a version, the field is undefined and JSON.stringify leaves it out, so the home
      // receives {}.
      const released = (await callHome('POST', path, { version })) as { version: string };
      console.log(`The cloud offers ${released.version}`);
    },
  },
};
