import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type ControlTicket, ticketPath } from './control.ts';
import type { JournalEntry } from './server/journal.ts';

/** The command line of a running home: see USAGE. */

const USAGE = `Steers the simulated home that "npm start" brings up.

  npm run home -- list                          who is there, and how it is
  npm run home -- off "Kitchen lamp"            take it off the network; on brings it back
  npm run home -- freeze cloud                  connections stay, answers fail; thaw ends it
  npm run home -- off "Kitchen lamp at home"    cut its links at home; the cloud still reaches it
  npm run home -- set "Kitchen lamp" status=on brightness.percentage=40
  npm run home -- fault cloud "GET /settings" status=500 delay=2000 times=1
  npm run home -- heal cloud                    forget its faults
  npm run home -- received cloud                what it was sent, in order
  npm run home -- clock 90m                     move the home's time on (s, m, h, d)

"cloud" or a device's name or id says whom. HOME_FOLDER names the folder of another home.`;

const UNITS: Record<string, number> = { s: 1000, m: 60_000, h: 3_600_000, d: 86_400_000 };

async function main([command = '', name = '', ...rest]: string[]): Promise<void> {
  switch (command) {
    case 'list': {
      const { time, devices } = (await call('GET', '/home')) as {
        time: number;
        devices: { name: string; address: string; connected: boolean; state: unknown }[];
      };
      console.log(new Date(time).toLocaleString());
      for (const device of devices) {
        const { address, connected, state } = device;
        console.log(
          `${device.name}  ${address}  ${connected ? JSON.stringify(state) : 'not on the network'}`,
        );
      }
      return;
    }
    case 'received': {
      const entries = (await call('GET', `/things/${encodeURIComponent(name)}/received`)) as JournalEntry[];
      for (const { at, via, what, body } of entries) {
        console.log(
          `${new Date(at).toLocaleTimeString()}  ${via}  ${what}  ${body ? JSON.stringify(body) : ''}`,
        );
      }
      return;
    }
    case 'clock': {
      const [, amount, unit = ''] = /^(\d+)([smhd])$/.exec(name) ?? [];
      if (!amount) throw new Error('Say how far, such as 30s, 90m, 8h or 1d');
      const { time } = (await call('POST', '/clock', { advance: Number(amount) * UNITS[unit]! })) as {
        time: number;
      };
      console.log(new Date(time).toLocaleString());
      return;
    }
    case 'on':
    case 'off':
    case 'freeze':
    case 'thaw':
    case 'heal':
    case 'set':
    case 'fault': {
      const [what, ...fields] = command === 'fault' ? rest : ['', ...rest];
      const body = { ...parseFields(fields), ...(command === 'fault' && { what }) };
      await call('POST', `/things/${encodeURIComponent(name)}/${command}`, body);
      return;
    }
    default:
      console.log(USAGE);
  }
}

/** "brightness.percentage=40" becomes {brightness: {percentage: 40}}; what is not JSON is a text. */
function parseFields(fields: string[]): Record<string, unknown> {
  const parsed: Record<string, unknown> = {};
  for (const field of fields) {
    const [path = '', text] = field.split(/=(.*)/s);
    if (text === undefined) throw new Error(`"${field}" is not of the form name=value`);
    const keys = path.split('.');
    let target = parsed;
    for (const key of keys.slice(0, -1)) {
      target[key] ??= {};
      target = target[key] as Record<string, unknown>;
    }
    target[keys.at(-1)!] = parseValue(text);
  }
  return parsed;
}

function parseValue(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

async function call(method: string, path: string, body?: object): Promise<unknown> {
  const folder = process.env.HOME_FOLDER ?? join(import.meta.dirname, '..', '.data', 'home');
  let ticket: ControlTicket;
  try {
    ticket = JSON.parse(readFileSync(ticketPath(folder), 'utf8'));
  } catch {
    throw new Error(`No home is running in ${folder}. Start one with "npm start".`);
  }
  const answer = await fetch(ticket.url + path, {
    method,
    headers: { 'X-Home-Token': ticket.token },
    body: body && JSON.stringify(body),
  }).catch(() => {
    throw new Error(`The home at ${ticket.url} does not answer. Is it still running?`);
  });
  const given = (await answer.json()) as { message?: string };
  if (!answer.ok) throw new Error(given.message);
  return given;
}

main(process.argv.slice(2)).catch((error: Error) => {
  console.error(error.message);
  process.exitCode = 1;
});
