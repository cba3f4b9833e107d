import { execSync, spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { getHomeCommand } from './getHomeCommand.ts';

const data = mkdtempSync(join(tmpdir(), 'data-'));
mkdirSync(join(data, 'home'));
writeFileSync(join(data, 'home', 'household.json'), '{"devices":[{"productId":"@tovra.oven"}]}');

it.each([
  [['--phone', '2'], "Unknown option '--phone'\n"],
  [['--phones', '0'], '--phones takes a whole number from 1 to 20\n'],
  [
    ['--data', data],
    `The folder ${data} contains a device of the unknown product @tovra.oven. To start with a new home, rename the folder or choose another one with --data.\n`,
  ],
])('explains in one sentence why it does not start with %s', (options, sentence) => {
  const start = ['--import', 'tsx', 'scripts/start.ts', ...options];
  const { status, stderr } = spawnSync(process.execPath, start, { encoding: 'utf8' });
  expect([status, stderr]).toEqual([1, sentence]);
});

it.each(['simulated-home/homeCommand.ts', 'phone/phoneCommand.ts'])(
  '%s fails for an unknown command, and says so',
  (file) => {
    const { status, stderr } = spawnSync(process.execPath, ['--import', 'tsx', file, 'dance'], {
      encoding: 'utf8',
    });
    expect([status, stderr]).toEqual([1, '\nThere is no command "dance".\n']);
  },
);

it('quotes the folder of a home in the command for the shell', () => {
  expect(getHomeCommand('.data/home')).toBe('npm run home');
  for (const folder of ['/tmp/home', "/tmp/Kim's $HOME/home"]) {
    const line = getHomeCommand(folder).replace('npm run home', 'printenv HOME_FOLDER');
    expect(execSync(line, { encoding: 'utf8' })).toBe(`${folder}\n`);
  }
});
