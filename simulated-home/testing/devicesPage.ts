import { readFileSync } from 'node:fs';
import { expect } from 'vitest';

/** The page for developers of devices and clients. Tests run its examples against a simulated home. */
export const devicesPage = readFileSync('docs/devices.md', 'utf8');

/** Returns the text below a heading, without the sections below the next heading. */
export function readSection(heading: string): string {
  const [, text] = devicesPage.split(new RegExp(`^##+ ${heading}$`, 'm'));
  if (!text) throw new Error(`The page has no section "${heading}"`);
  return text.split(/^##/m)[0]!;
}

/** Returns the JavaScript examples in a section. */
export const readScripts = (heading: string): string[] =>
  [...readSection(heading).matchAll(/```js\n([\s\S]*?)```/g)].map(([, script]) => script!);

export interface Exchange {
  sent: string;
  /** The name of the event that follows. Missing if the page shows an answer. */
  event?: string;
  /** The answer, or the payload of the event. `expect.anything()` stands for "…". Missing if the page shows none. */
  answer?: unknown;
}

/**
 * Returns the messages in a section, each with the answer that the page shows in the next line, after an arrow. Throws if
 * there are no messages or no answers, because a test that checks all of them would pass.
 */
export function requireExchanges(heading: string): Exchange[] {
  const blocks = [...readSection(heading).matchAll(/```txt\n([\s\S]*?)```/g)].map(([, block]) => block!);
  const exchanges = blocks.join('').matchAll(/^(?!→)(.+)(?:\n→ (?:(\w+) )?(.+))?/gm);
  const examples = [...exchanges].map(([, sent, event, answer]) => ({
    sent: sent!,
    event,
    answer: answer && JSON.parse(answer, (_, value) => (value === '…' ? expect.anything() : value)),
  }));
  if (!examples.some(({ answer }) => answer)) throw new Error(`The section "${heading}" has no answers`);
  return examples;
}

/**
 * Returns the examples in the first column of a section's tables. Throws if there are none, because a test that checks all
 * of them would pass.
 */
export function requireTableExamples(heading: string): string[] {
  const cells = [...readSection(heading).matchAll(/^\| (`.*?`) +\|/gm)].map(([, cell]) => cell!);
  const examples = cells.flatMap((cell) => [...cell.matchAll(/`(.+?)`/g)].map(([, example]) => example!));
  if (examples.length === 0) throw new Error(`The section "${heading}" has no examples`);
  return examples;
}

/** Returns the names that a section doesn't mention. It has them in tables or texts, between backticks or quotation marks. */
export function findUnmentioned(heading: string, names: readonly string[]): string[] {
  if (names.length === 0) throw new Error('There is nothing to mention');
  const text = readSection(heading);
  return names.filter((name) => !text.includes(`\`${name}\``) && !text.includes(`"${name}"`));
}

/**
 * Returns the page's example of an announcement: an encrypted state ("state=lFeI…"), and the sentence that explains it
 * ("With the key `0011…` this one reads `1;rgb;…`").
 */
export function readAnnouncement() {
  const [, encryptedState] = /^state=(.+)$/m.exec(devicesPage)!;
  const [, key, state] = /With the key `(\w+)` this one reads `(.+?)`/.exec(devicesPage)!;
  return { encryptedState: encryptedState!, key: key!, state: state! };
}

/** Separates a call or event from its JSON, for example `POST /device/group/state` from `[{"id":"…"}]`. */
export function splitCall(line: string): { call: string; body: unknown } {
  const [, call = '', body] = /^(.*?)(?: (?=[[{])(.*))?$/.exec(line)!;
  return { call, body: body && JSON.parse(body) };
}
