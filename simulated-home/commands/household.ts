/*
 * Commands that show and change the household as a whole: its devices, what a thing has received,
 * and the clock. Each sends one request with callHome and prints the answer, while errors are left
 * to the caller.
 */
import type { JournalEntry } from '../server/journal.ts';
import { callHome } from './callHome.ts';
import type { HomeCommand } from './HomeCommand.ts';
import { parseFields } from './parseFields.ts';

/**
 * Milliseconds for each unit that "clock" accepts. The units in its pattern must match these keys.
 */
const UNITS: Record<string, number> = { s: 1000, m: 60_000, h: 3_600_000, d: 86_400_000 };

export const householdCommands: Record<string, HomeCommand> = {
  list: {
    usage: ['list', 'lists all devices with their addresses and states'],
    async run() {
      const { time, devices } = (await callHome('GET', '/home')) as {
        time: number;
        devices: { name: string; address: string; connected: boolean; state: unknown }[];
      };
      console.log(new Date(time).toLocaleString());
      for (const { name, address, connected, state } of devices)
        console.log(`${name}  ${address}  ${connected ? JSON.stringify(state) : 'not on the network'}`);
    },
  },
  received: {
    usage: ['received cloud', 'lists everything that it has received'],
    async run(name = '') {
      const path = `/things/${encodeURIComponent(name)}/received`;
      for (const { at, via, what, body } of (await callHome('GET', path)) as JournalEntry[])
        console.log(
          `${new Date(at).toLocaleTimeString()}  ${via}  ${what}  ${body ? JSON.stringify(body) : ''}`,
        );
    },
  },
  add: {
    usage: [
      'add "Hall lamp" @tovra.lighting.rgb-cw-ww.e27 hardwareRevision=3',
      'adds a device that is already set up',
    ],
    async run(name = '', productId = '', ...fields) {
      // Fields are spread last, so a field such as name=Lamp would replace the positional
      // argument.
      const body = { name, productId, ...parseFields(fields) };
      const { deviceId, address } = (await callHome('POST', '/devices', body)) as Record<string, string>;
      console.log(`Added ${name}: ${deviceId} at ${address}`);
    },
  },
  clock: {
    usage: ['clock 90m', "moves the home's clock forward (s, m, h, d)"],
    async run(distance = '') {
      // "90m" gives the amount "90" and the unit "m", and so 90 * 60,000 = 5,400,000 ms. Without a
      // match, the empty array leaves the amount undefined, which leads to the error below. This
      // rejects "1.5h", "-5m" and a bare "90", so the clock can't be moved back.
      const [, amount, unit = ''] = /^(\d+)([smhd])$/.exec(distance) ?? [];
      if (!amount) throw new Error(`"${distance}" is not a time such as 30s, 90m, 8h or 1d`);
      const advance = Number(amount) * UNITS[unit]!;
      const { time } = (await callHome('POST', '/clock', { advance })) as { time: number };
      console.log(new Date(time).toLocaleString());
    },
  },
};
