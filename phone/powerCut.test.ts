import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { watch } from 'node:fs';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openIncoming } from './durableFiles.ts';
import { openKeyValueFiles } from './keyValueFiles.ts';

/** So long that the phone can be killed in the middle of a write. */
const VALUE_LENGTH = 20_000_000;

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'power-cut-'));
});
afterEach(() => rm(folder, { recursive: true }));

it.each([
  ['writes a new value', { changingFolder: 'incoming' }],
  ['replaces the old value', { changingFolder: 'storage' }],
])(
  'a phone that is killed while it %s keeps a complete one, no older than the last confirmed one',
  async (_what, { changingFolder }) => {
    const lastConfirmed = await writeUntilKilled(changingFolder);

    const incoming = await openIncoming(join(folder, 'incoming'));
    const files = await openKeyValueFiles(join(folder, 'storage'), incoming);
    const [number, digits] = String(await files.get('state', 'root')).split(' ');
    expect(Number(number)).toBeGreaterThanOrEqual(lastConfirmed);
    expect(digits === number!.at(-1)!.repeat(VALUE_LENGTH)).toBe(true); // `toBe` would print both
    expect(await readdir(join(folder, 'incoming'))).toEqual([]);
  },
);

/**
 * A program that writes values in an endless loop, such as "12 2222…", and prints the number of each one that is safely
 * stored.
 */
const WRITER = `
  import { openIncoming } from ${JSON.stringify(new URL('./durableFiles.ts', import.meta.url).href)};
  import { openKeyValueFiles } from ${JSON.stringify(new URL('./keyValueFiles.ts', import.meta.url).href)};
  const folder = process.argv[1];
  const files = await openKeyValueFiles(folder + '/storage', await openIncoming(folder + '/incoming'));
  for (let number = 1; ; number++) {
    const digits = String(number % 10).repeat(${VALUE_LENGTH});
    await files.set('state', 'root', Buffer.from(number + ' ' + digits));
    console.log(number);
  }
`;

/**
 * Runs the writer until it has stored the first value, and kills it at the next change in a folder. Returns the last
 * confirmed number.
 */
async function writeUntilKilled(changingFolder: string): Promise<number> {
  const program = ['--import', 'tsx', '--input-type=module', '-e', WRITER, folder];
  const writer = spawn(process.execPath, program, { stdio: ['ignore', 'pipe', 'inherit'] });
  let lastConfirmed = 0;
  writer.stdout.on('data', (lines) => {
    lastConfirmed = Number(String(lines).trim().split('\n').at(-1));
  });
  await once(writer.stdout, 'data');
  const watcher = watch(join(folder, changingFolder), () => writer.kill('SIGKILL'));
  await once(writer, 'close');
  watcher.close();
  return lastConfirmed;
}
