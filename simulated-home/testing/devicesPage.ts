import { readFileSync } from 'node:fs';
import { expect } from 'vitest';

/** The page that shows developers what they can send to devices and to the cloud. */
export const devicesPage = readFileSync('docs/devices.md', 'utf8');

/** Returns the text below a heading, without the sections below the next heading. */
export function readSection(heading: string): string {
  const [, text] = devicesPage.split(new RegExp(`^##+ ${heading}$`, 'm'));
  if (!text) throw new Error(`docs/devices.md has no section "${heading}"`);
  return text.split(/^##/m)[0]!;
}

/**
 * An example of what can be sent, and of the answer in the next line:
 *
 *     POST /settings {"timers":[]}
 *     → {"success":true}
 */
export interface Example {
  /** The whole first line. */
  sent: string;
  /** The part of the first line before the JSON, such as "POST /settings". */
  call: string;
  json?: string;
  /** The word before the answer, if it is an event. */
  event?: string;
  /** In the answer, "…" stands for any value. */
  answer?: object;
}

export function readExamples(heading: string): Example[] {
  const blocks = readSection(heading).matchAll(/```txt\n(?<lines>.*?)\n```/gs);
  const lines = [...blocks].flatMap(({ groups }) => groups!.lines!.split('\n'));
  const examples: Example[] = [];
  for (const line of lines) {
    const { call, json } = splitLine(line);
    if (call.startsWith('→')) {
      const answer = JSON.parse(json!, (_, value) => (value === '…' ? expect.anything() : value));
      Object.assign(examples.at(-1)!, { event: call.replace(/^→ ?/, ''), answer });
    } else examples.push({ sent: line, call, json });
  }
  if (!examples.some(({ answer }) => answer))
    throw new Error(`The section "${heading}" has no answers to compare`);
  return examples;
}

/** Separates the JSON at the end of a line, which begins after a space, from the text before it. */
function splitLine(line: string): { call: string; json?: string } {
  const start = line.search(/(?<=^| )[{[]/);
  return start < 0 ? { call: line } : { call: line.slice(0, start).trim(), json: line.slice(start) };
}

/** Returns the examples in the first column of a section's tables. */
export function readTableExamples(heading: string): string[] {
  const cells = [...readSection(heading).matchAll(/^\| (`.*?`) +\|/gm)].map(([, cell]) => cell);
  const examples = [...cells.join('').matchAll(/`(.+?)`/g)].map(([, example]) => example!);
  if (examples.length === 0) throw new Error(`The tables in "${heading}" have no examples`);
  return examples;
}
