import { execSync, spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { lineForHome } from './lineForHome.ts';

const data = mkdtempSync(join(tmpdir(), 'data-'));
mkdirSync(join(data, 'home'));
writeFileSync(join(data, 'home', 'household.json'), '{"devices":[{"productId":"@tovra.oven"}]}');

it.each([
  [['--phone', '2'], "Unknown option '--phone'\n"],
  [['--phones', '0'], '--phones takes a whole number from 1 to 20\n'],
  [
    ['--data', data],
    `The folder ${data} holds a device of the unknown product @tovra.oven: move that folder away to start afresh\n`,
  ],
])('tells in a sentence why it does not start with %s', (options, sentence) => {
  const start = ['--import', 'tsx', 'scripts/start.ts', ...options];
  const { status, stderr } = spawnSync(process.execPath, start, { encoding: 'utf8' });
  expect([status, stderr]).toEqual([1, sentence]);
});

it('names a home that is kept elsewhere as a shell understands it', () => {
  expect(lineForHome('.data/home')).toBe('npm run home');
  for (const folder of ['/tmp/home', "/tmp/Kim's $HOME/home"]) {
    const line = lineForHome(folder).replace('npm run home', 'printenv HOME_FOLDER');
    expect(execSync(line, { encoding: 'utf8' })).toBe(`${folder}\n`);
  }
});
