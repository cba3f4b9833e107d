import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import {
  bluetoothLamp,
  firstGenerationLamp,
  startTestSetUp,
  type TestSetUp,
  wifiLamp,
} from './testing/startTestSetUp';

let setUp: TestSetUp;
const logsAndToasts: unknown[] = [];

beforeAll(async () => {
  const record = (...output: unknown[]) => logsAndToasts.push(output);
  setUp = await startTestSetUp({ showToast: record });
  await sendAllLogsTo(record);
});
afterEach(async () => {
  await setUp.cleanUp();
  logsAndToasts.length = 0;
});
afterAll(() => setUp.close());

it.each([
  ['of the first generation', firstGenerationLamp],
  ['over its own Wi-Fi', wifiLamp],
  ['over Bluetooth', bluetoothLamp],
])('setting up a lamp %s writes no secrets to logs and plain files', async (_, kind) => {
  const lamp = await setUp.findNewLamp(kind);
  await setUp.retryAfterPowerCut(lamp); // so that errors are logged, too
  await setUp.finish();

  const logs = inspect(logsAndToasts, { depth: 20, maxArrayLength: null, maxStringLength: null });
  const files = await readPlainFilesWith(lamp.deviceId);
  expect(logs.includes('Entering Step: FINISHED')).toBe(true); // the setup was logged
  const secrets = {
    'Wi-Fi password': HOME_PASSWORD,
    'Wi-Fi password in hexadecimal, as lamps get it': Buffer.from(HOME_PASSWORD).toString('hex'),
    'lamp’s key': lamp.record.aesKey!,
    'lamp’s token': lamp.record.accessToken!,
  };
  for (const [name, secret] of Object.entries(secrets)) {
    // `toContain` would print all secrets.
    expect(logs.includes(secret), `${name} in the logs`).toBe(false);
    expect(files.includes(secret), `${name} in the files`).toBe(false);
  }
});

/**
 * Waits until the app has stored this text, and returns the contents of all files outside the folder "secrets". Also
 * retries if a file is renamed while it is read.
 */
async function readPlainFilesWith(text: string): Promise<string> {
  return vi.waitFor(async () => {
    const contents = await readPlainFiles();
    expect(contents.includes(text)).toBe(true);
    return contents;
  });
}

/** Turns on all logs and traces of the app. */
async function sendAllLogsTo(record: (...output: unknown[]) => void): Promise<void> {
  const { logger } = await import('#/core/logging/logger');
  const { onTrace } = await import('#/core/logging/trace');
  const { setDebugMode } = await import('#/core/logging/log');
  for (const output of ['log', 'warn'] as const) vi.spyOn(console, output).mockImplementation(record);
  logger.isDevMode = true;
  setDebugMode(true);
  onTrace(record);
}

async function readPlainFiles(): Promise<string> {
  const files = await readdir(setUp.app.phone.folder, { recursive: true, withFileTypes: true });
  const plain = files.filter((file) => file.isFile() && !file.parentPath.endsWith('secrets'));
  const texts = await Promise.all(
    plain.map(({ parentPath, name }) => readFile(join(parentPath, name), 'utf8')),
  );
  return texts.join();
}
