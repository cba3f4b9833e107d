import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// `npm run home` changes a running home from another terminal.

let home: SimulatedHome;
beforeAll(async () => {
  home = await startSimulatedHome();
});
afterAll(() => home.close());

/** Runs `npm run home -- …`. Rejects with the command's message if it fails. */
const runHomeCommand = (...words: string[]) =>
  promisify(execFile)(process.execPath, ['--import', 'tsx', 'simulated-home/homeCommand.ts', ...words], {
    env: { ...process.env, HOME_FOLDER: home.folder },
  });

describe('npm run home', () => {
  it('sets the state of a device', async () => {
    await runHomeCommand('set', 'Sofa lamp', 'status=on', 'brightness.percentage=40');

    expect(home.device('Sofa lamp').state).toMatchObject({ status: 'on', brightness: { percentage: 40 } });
  });

  it('refuses a state that no device can have', async () => {
    await expect(runHomeCommand('set', 'Sofa lamp', 'brightness=null')).rejects.toThrow(
      'No device can hold null',
    );
  });

  it('names the devices if there is none with this name', async () => {
    await expect(runHomeCommand('off', 'Cellar lamp')).rejects.toThrow(/No device "Cellar lamp".*Sofa lamp/);
  });

  it('keeps a password as it is, even if it looks like a number', async () => {
    await runHomeCommand('network', 'Garden', 'password=12345678901234567890');

    expect(home.wifiNetworks.acceptsPassword('Garden', '12345678901234567890')).toBe(true);
  });

  it('advances the clock', async () => {
    const before = home.clock.now();

    await runHomeCommand('clock', '90m');

    const fullMinutes = Math.floor((home.clock.now() - before) / 60_000); // the clock also ran during the command
    expect(fullMinutes).toBe(90);
  });

  it('adds a device', async () => {
    await runHomeCommand('add', 'New lamp', '@tovra.lighting.rgb-cw-ww.e27', 'hardwareRevision=2'); // an older one

    expect(home.device('New lamp').connected).toBe(true);
    expect(home.device('New lamp').hardwareRevision).toBe(2);
  });

  it('names all products if it can’t add an unknown one', async () => {
    await expect(runHomeCommand('add', 'Oven', '@tovra.oven')).rejects.toThrow(
      /No product "@tovra.oven".*@tovra.cleaning.zr2/,
    );
  });
});
