/*
 * Prepares what is needed to practise setting up a device: one that is new or reset, and a Wi-Fi
 * network for it to join. Both device commands print the host name under which the device then
 * appears.
 */
import { callHome } from './callHome.ts';
import type { HomeCommand } from './HomeCommand.ts';
import { parseFields } from './parseFields.ts';

export const setUpCommands: Record<string, HomeCommand> = {
  unpack: {
    usage: [
      'unpack "Hall lamp" @tovra.lighting.rgb-cw-ww.e27 hardwareRevision=1 level=-60',
      'adds a new device that is ready to be set up',
    ],
    async run(name = '', productId = '', ...fields) {
      const device = { name, productId, ...parseFields(fields) };
      const { hostName } = (await callHome('POST', '/devices/new', device)) as { hostName: string };
      console.log(`${name} is ready to be set up, and appears as ${hostName}`);
    },
  },
  reset: {
    usage: ['reset "Sofa lamp"', 'does a factory reset, so that it can be set up again'],
    async run(name = '') {
      const path = `/devices/${encodeURIComponent(name)}/reset`;
      const { hostName } = (await callHome('POST', path, {})) as { hostName: string };
      console.log(`${name} is ready to be set up, and appears as ${hostName}`);
    },
  },
  network: {
    usage: [
      'network Garden password=roses level=-70 isHidden=false joining=1000',
      'adds a Wi-Fi network until the home stops; new devices take "joining" milliseconds to join it',
    ],
    async run(ssid = '', ...fields) {
      // The example in the usage sends level as the number -70 and isHidden as the boolean false,
      // but parseFields keeps a password as text, so that 0123 or a long row of digits arrives
      // unchanged.
      await callHome('POST', '/networks', { ssid, ...parseFields(fields) });
    },
  },
};
