import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished } from 'vitest';

describe('npm start fails, and says why,', () => {
  it('if an option is unknown', () => {
    expect(run('scripts/start.ts', '--phone', '2')).toEqual({
      status: 1,
      stderr: "Unknown option '--phone'\n",
    });
  });

  it('if it should start no phones', () => {
    expect(run('scripts/start.ts', '--phones', '0')).toEqual({
      status: 1,
      stderr: '--phones takes a whole number from 1 to 20\n',
    });
  });

  it('if the stored home has a device of an unknown product', () => {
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

function run(file: string, ...args: string[]) {
  const { status, stderr } = spawnSync(process.execPath, ['--import', 'tsx', file, ...args], {
    encoding: 'utf8',
    env: { ...process.env, NODE_NO_WARNINGS: '1' }, // a new version of Node may warn about something else
  });
  return { status, stderr };
}
