import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { watch } from 'node:fs';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openIncoming } from './durableFiles.ts';
import { openKeyValueFiles } from './keyValueFiles.ts';
import { createLongValue } from './testing/createLongValue.ts';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'power-cut-'));
});
afterEach(() => rm(folder, { recursive: true }));

// The phone writes a value to the folder "incoming", and moves it to "storage" when it is complete.
it.each([
  ['written', { killAtChangeIn: 'incoming' }],
  ['moved to its place', { killAtChangeIn: 'storage' }],
])(
  'a power cut while a value is being %s leaves a complete one, and never undoes a confirmed one',
  async (_what, { killAtChangeIn }) => {
    const lastConfirmed = await storeValuesUntilKilled(killAtChangeIn);

    const incoming = await openIncoming(join(folder, 'incoming'));
    const files = await openKeyValueFiles(join(folder, 'storage'), incoming);
    const stored = await files.get('app', 'state');
    expect(stored).not.toBeNull();
    const value = Buffer.from(stored!);
    const number = Number.parseInt(value.toString('utf8', 0, 20), 10);
    // `toEqual` would print millions of characters.
    expect(value.equals(createLongValue(number)), `value ${number} is complete`).toBe(true);
    expect(number).toBeGreaterThanOrEqual(lastConfirmed);
    expect(await readdir(join(folder, 'incoming'))).toEqual([]);
  },
);

/**
 * Lets another process store the values 1, 2, 3 and so on. Kills it at the first change in the folder after value 1 was
 * confirmed. Returns the number of the last confirmed value.
 */
async function storeValuesUntilKilled(killAtChangeIn: string): Promise<number> {
  const program = ['--import', 'tsx', 'phone/testing/storeValues.ts', folder];
  const phone = spawn(process.execPath, program, { stdio: ['ignore', 'pipe', 'inherit'] });
  let lastConfirmed = 0;
  phone.stdout.on('data', (numbers) => {
    lastConfirmed = Number(String(numbers).trim().split('\n').at(-1));
  });
  const end = once(phone, 'close');
  await Promise.race([once(phone.stdout, 'data'), end]);
  expect(lastConfirmed, 'a value is stored before the power cut').toBeGreaterThan(0);
  const watcher = watch(join(folder, killAtChangeIn), () => phone.kill('SIGKILL'));
  await end;
  watcher.close();
  return lastConfirmed;
}
