import { dirname } from 'node:path';
import { inspect } from 'node:util';
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { readStoredFiles } from './testing/readStoredFiles';
import { lampKinds, setUp, startSetUpAtHome } from './testing/startSetUpAtHome';

// The Wi-Fi password and the lamp's keys must not appear in logs, nor in files that aren't protected.

/** Everything that the app has logged or shown since the beginning of the test. */
const logs: unknown[] = [];
const record = (...output: unknown[]) => logs.push(output);

beforeAll(() => startSetUpAtHome({ showToast: record }));
beforeAll(async () => {
  const { logger } = await setUp.app.load(() => import('#/core/logging/logger'));
  const { onTrace } = await setUp.app.load(() => import('#/core/logging/trace'));
  const { setDebugMode } = await setUp.app.load(() => import('#/core/logging/log'));
  for (const output of ['log', 'warn'] as const) vi.spyOn(console, output).mockImplementation(record);
  logger.isDevMode = true;
  setDebugMode(true);
  onTrace(record);
});
afterEach(async () => {
  await setUp.cleanUp();
  logs.length = 0;
});

describe.each(lampKinds)('no secrets of %s leak', (_, kind) => {
  it('while it is set up', async () => {
    const lamp = await setUp.findNewLamp(kind);
    await setUp.finish();

    await expectNoLeaks(lamp.deviceId);
  });

  it('if it loses power during its setup, and the user tries again', async () => {
    const lamp = await setUp.findNewLamp(kind);
    await setUp.finishAfterPowerLoss(lamp);

    await expectNoLeaks(lamp.deviceId);
  });
});

/** Searches for the secrets of the finished setup. They must not appear in the output of a failed test. */
async function expectNoLeaks(deviceId: string): Promise<void> {
  await vi.waitFor(async () => expect((await readPlainFiles()).includes(deviceId)).toBe(true));
  const files = await vi.waitFor(readPlainFiles); // fails if a file is renamed while it is read
  const logged = inspect(logs, { depth: 20, maxArrayLength: null, maxStringLength: null });
  expect(logged.includes('Entering Step: FINISHED'), 'the setup was logged').toBe(true);

  const { aesKey, accessToken } = setUp.getContext();
  const secrets = {
    'Wi-Fi password': HOME_PASSWORD,
    'Wi-Fi password in hexadecimal, as lamps get it': Buffer.from(HOME_PASSWORD).toString('hex'),
    'lamp’s key': aesKey,
    'lamp’s token': accessToken,
  };
  for (const [name, secret] of Object.entries(secrets)) {
    expect(secret.length, name).toBeGreaterThan(0);
    expect(logged.includes(secret), `${name} in the logs`).toBe(false);
    expect(files.includes(secret), `${name} in the files`).toBe(false);
  }
}

/** Returns the contents of all files of the phone that are outside the folder "secrets". */
async function readPlainFiles(): Promise<string> {
  const files = Object.entries(await readStoredFiles(setUp.app.folder));
  return files.flatMap(([path, text]) => (dirname(path).endsWith('secrets') ? [] : text)).join();
}
