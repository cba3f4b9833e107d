import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import {
  firstGeneration,
  overBluetooth,
  overOwnWifi,
  startTestSetUp,
  type TestSetUp,
} from './testing/startTestSetUp';

let setUp: TestSetUp;
/** Everything that was logged, traced or shown as a toast. */
const outputs: unknown[] = [];

beforeAll(async () => {
  setUp = await startTestSetUp({ showToast: (toast) => outputs.push(toast) });
  await recordLogs();
});
afterEach(async () => {
  await setUp.cleanUp();
  outputs.length = 0;
});
afterAll(() => setUp.close());

it.each([
  ['of the first generation', firstGeneration],
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('setting up a lamp %s writes no secrets to logs and plain files', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  await setUp.retryAfterPowerCut(lamp); // the first attempt fails, because errors are logged, too
  await setUp.finish();

  // This shows that the setup was logged and stored at all. `toContain` would print all secrets if it failed.
  const logs = inspect(outputs, { depth: 20, maxArrayLength: null, maxStringLength: null });
  expect(logs.includes('Entering Step: FINISHED')).toBe(true);
  await vi.waitFor(async () => expect((await readPlainFiles()).includes(lamp.deviceId)).toBe(true));

  const files = await readPlainFiles();
  const secrets = {
    'Wi-Fi password': HOME_PASSWORD,
    'Wi-Fi password in hexadecimal, as lamps get it': Buffer.from(HOME_PASSWORD).toString('hex'),
    'lamp’s key': lamp.record.aesKey!,
    'lamp’s token': lamp.record.accessToken!,
  };
  for (const [name, secret] of Object.entries(secrets)) {
    expect(logs.includes(secret), `${name} in the logs`).toBe(false);
    expect(files.includes(secret), `${name} in the files`).toBe(false);
  }
});

/** Turns on all logs of the app, and adds them to `outputs`. */
async function recordLogs(): Promise<void> {
  const { logger } = await import('#/core/logging/logger');
  const { onTrace } = await import('#/core/logging/trace');
  const { setDebugMode } = await import('#/core/logging/log');
  for (const output of ['log', 'warn'] as const)
    vi.spyOn(console, output).mockImplementation((...parts) => outputs.push(parts));
  logger.isDevMode = true;
  setDebugMode(true);
  onTrace((...trace) => outputs.push(trace));
}

/** Returns the contents of all files that the app has stored, except for the protected folder "secrets". */
async function readPlainFiles(): Promise<string> {
  // Retries, because a file that is being written may be renamed at this moment.
  return vi.waitFor(async () => {
    const files = await readdir(setUp.app.phone.folder, { recursive: true, withFileTypes: true });
    const plain = files.filter((file) => file.isFile() && !file.parentPath.endsWith('secrets'));
    const texts = await Promise.all(
      plain.map(({ parentPath, name }) => readFile(join(parentPath, name), 'utf8')),
    );
    return texts.join();
  });
}
