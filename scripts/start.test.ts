import { execSync, spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished } from 'vitest';
import { getHomeCommand } from './getHomeCommand.ts';

describe('npm start says why it does not start', () => {
  it.each([
    ['with an unknown option', { options: ['--phone', '2'], reason: "Unknown option '--phone'\n" }],
    [
      'without a phone',
      { options: ['--phones', '0'], reason: '--phones takes a whole number from 1 to 20\n' },
    ],
  ])('%s', (_when, { options, reason }) => {
    expect(run('scripts/start.ts', ...options)).toEqual({ status: 1, stderr: reason });
  });

  it('with a stored device of an unknown product', () => {
    const data = mkdtempSync(join(tmpdir(), 'data-'));
    onTestFinished(() => rmSync(data, { recursive: true }));
    mkdirSync(join(data, 'home'));
    writeFileSync(join(data, 'home', 'household.json'), '{"devices":[{"productId":"@tovra.oven"}]}');

    expect(run('scripts/start.ts', '--data', data)).toEqual({
      status: 1,
      stderr: `The folder ${data} contains a device of the unknown product @tovra.oven. To start with a new home, rename the folder or choose another one with --data.\n`,
    });
  });
});

it.each([
  ['npm run home', 'simulated-home/homeCommand.ts'],
  ['npm run phone', 'phone/phoneCommand.ts'],
])('%s fails for an unknown command, and says so', (_name, file) => {
  expect(run(file, 'dance')).toEqual({ status: 1, stderr: '\nThere is no command "dance".\n' });
});

describe('the command that controls a home', () => {
  it('is just "npm run home" if its data is in the default folder', () => {
    expect(getHomeCommand('.data/home')).toBe('npm run home');
  });

  it.each(['/tmp/home', "/tmp/Kim's $HOME/home"])('sets HOME_FOLDER to another folder: %s', (folder) => {
    const command = getHomeCommand(folder); // such as "HOME_FOLDER=/tmp/home npm run home"
    const commandThatPrintsFolder = command.replace('npm run home', 'printenv HOME_FOLDER');

    expect(execSync(commandThatPrintsFolder, { encoding: 'utf8' })).toBe(`${folder}\n`);
  });
});

function run(file: string, ...args: string[]) {
  const { status, stderr } = spawnSync(process.execPath, ['--import', 'tsx', file, ...args], {
    encoding: 'utf8',
  });
  return { status, stderr };
}
