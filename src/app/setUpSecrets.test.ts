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
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

it.each([
  ['of the first generation', firstGeneration],
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('setting up a lamp %s writes no secrets to logs and plain files', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  // The first attempt fails, because the app logs more about errors.
  await lamp.unplug();
  await setUp.enterHomeNetwork();
  await setUp.untilStep('ERROR');
  await lamp.plugIn();
  setUp.send({ type: 'RETRY' });
  await setUp.untilStep('DISPLAY_DEVICE_INFO');
  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');
  await vi.waitFor(async () => expect(await readPlainFiles()).toContain(lamp.deviceId));

  const written = inspect(outputs, { depth: 20, maxArrayLength: null, maxStringLength: null });
  const stored = await readPlainFiles();
  expect(written.includes('Entering Step: FINISHED'), 'the test has recorded the logs').toBe(true);
  const secrets = {
    password: HOME_PASSWORD,
    sentPassword: Buffer.from(HOME_PASSWORD).toString('hex'),
    aesKey: lamp.record.aesKey!,
    accessToken: lamp.record.accessToken!,
  };
  for (const [name, secret] of Object.entries(secrets)) {
    expect(written.includes(secret), `${name} in the logs`).toBe(false);
    expect(stored.includes(secret), `${name} in the plain files`).toBe(false);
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

/** Returns the contents of all files that the app has stored, except for those in the folder for secrets. */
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
