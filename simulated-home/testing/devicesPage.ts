import { readFileSync } from 'node:fs';
import { expect } from 'vitest';
import type { Home } from '../home.ts';

/** The page that shows developers what they can send to devices and to the cloud. */
export const devicesPage = readFileSync('docs/devices.md', 'utf8');

/** Finds the names of devices that stand for their ids, such as "{Sofa lamp}". */
export const DEVICE_IN_BRACES = /\{([A-Z][\w ]+)\}/g;

/** Returns the text below a heading, without the sections below the next heading. */
export function readSection(heading: string): string {
  const [, text] = devicesPage.split(new RegExp(`^##+ ${heading}$`, 'm'));
  if (!text) throw new Error(`docs/devices.md has no section "${heading}"`);
  return text.split(/^##/m)[0]!;
}

/**
 * An example of what can be sent, and of the answer in the next line:
 *
 *     POST /device/{Sofa lamp}/state {"payload":{"status":"on"}}
 *     → {"connected":true}
 */
interface Example {
  /** The whole first line. */
  line: string;
  /** The part of the first line before the JSON, such as "POST /settings". */
  call: string;
  /** The parsed JSON of the first line. */
  body?: object;
  /** The word before the answer, if it is an event. */
  event?: string;
  /** In the answer, "…" stands for any value. */
  answer?: object;
}

/**
 * Returns the examples in a section. In their first lines, "{account}" becomes the id of the demo account, and a name such
 * as "{Sofa lamp}" the id of this device.
 */
export function readExamples(heading: string, home: Home): Example[] {
  const blocks = readSection(heading).matchAll(/```txt\n(.*?)\n```/gs);
  const examples = [...blocks].flatMap(([, block]) => readBlock(block!, home));
  if (!examples.some(({ answer }) => answer))
    throw new Error(`The section "${heading}" has no answers to compare`);
  return examples;
}

function readBlock(block: string, home: Home): Example[] {
  const examples: Example[] = [];
  for (const line of block.split('\n')) {
    try {
      const { text, json } = splitLine(replaceNames(line, home));
      if (text.startsWith('→')) {
        const answer = JSON.parse(json!, (_, value) => (value === '…' ? expect.anything() : value));
        Object.assign(examples.at(-1)!, { event: text.slice(1).trim(), answer });
      } else examples.push({ line, call: text, body: json && JSON.parse(json) });
    } catch (cause) {
      throw new Error(`docs/devices.md has an invalid example: ${line}`, { cause });
    }
  }
  return examples;
}

const replaceNames = (line: string, { cloud, device }: Home) =>
  line
    .replaceAll('{account}', cloud.storedAccount.smoId)
    .replace(DEVICE_IN_BRACES, (_, name) => device(name).record.cloudDeviceId);

/** Separates the JSON at the end of a line, which begins after a space, from the text before it. */
function splitLine(line: string): { text: string; json?: string } {
  const start = line.search(/(?<=^| )[{[]/);
  return start < 0 ? { text: line } : { text: line.slice(0, start).trim(), json: line.slice(start) };
}

/** Returns the examples in the first column of a section's tables. */
export function readTableExamples(heading: string): string[] {
  const cells = [...readSection(heading).matchAll(/^\| (`.*?`) +\|/gm)].map(([, cell]) => cell);
  const examples = [...cells.join('').matchAll(/`(.+?)`/g)].map(([, example]) => example!);
  if (examples.length === 0) throw new Error(`The tables in "${heading}" have no examples`);
  return examples;
}
