import { spawnSync } from 'node:child_process';
import { expect, it } from 'vitest';

it.each([
  [['--phone', '2'], "Unknown option '--phone'\n"],
  [['--phones', '0'], '--phones takes a whole number from 1 to 20\n'],
])('tells in a sentence why it does not start with %s', (options, sentence) => {
  const start = ['--import', 'tsx', 'scripts/start.ts', ...options];
  const { status, stderr } = spawnSync(process.execPath, start, { encoding: 'utf8' });
  expect([status, stderr]).toEqual([1, sentence]);
});
