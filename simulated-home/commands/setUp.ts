import { callHome } from './callHome.ts';
import type { HomeCommand } from './HomeCommand.ts';
import { parseFields } from './parseFields.ts';

/** New devices, and what they need to join the home. */
export const setUpCommands: Record<string, HomeCommand> = {
  unpack: {
    usage: [
      'unpack "Hall lamp" @tovra.lighting.rgb-cw-ww.e27 hardwareRevision=1 level=-60',
      'a new device that waits to be set up',
    ],
    async run(name = '', productId = '', ...fields) {
      const device = { name, productId, ...parseFields(fields) };
      const { hostName } = (await callHome('POST', '/devices/new', device)) as { hostName: string };
      console.log(`${name} waits to be set up, as ${hostName}`);
    },
  },
  reset: {
    usage: ['reset "Sofa lamp"', 'a factory reset: it waits to be set up again'],
    async run(name = '') {
      const path = `/devices/${encodeURIComponent(name)}/reset`;
      const { hostName } = (await callHome('POST', path, {})) as { hostName: string };
      console.log(`${name} waits to be set up, as ${hostName}`);
    },
  },
  network: {
    usage: [
      'network Garden password=roses level=-70 isHidden=false joining=1000',
      'one more Wi-Fi network, until the home ends, and the milliseconds that a new device takes to join it',
    ],
    async run(ssid = '', ...fields) {
      await callHome('POST', '/networks', { ssid, ...parseFields(fields) });
    },
  },
};
