import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { expect, vi } from 'vitest';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../../simulated-home/wireless/wifiNetworks';
import { startTestSetUp } from './startTestSetUp';

/** Starts a home in which the user sets up new lamps, and records everything that the app logs or shows. */
export async function startSetUpsWithLogs() {
  const logs: unknown[] = [];
  const record = (...output: unknown[]) => logs.push(output);
  const setUp = await startTestSetUp({ showToast: record });
  await sendAllLogsTo(record);

  async function readPlainFiles(): Promise<string> {
    const files = await readdir(setUp.app.phone.folder, { recursive: true, withFileTypes: true });
    const plain = files.filter((file) => file.isFile() && !file.parentPath.endsWith('secrets'));
    const texts = await Promise.all(
      plain.map(({ parentPath, name }) => readFile(join(parentPath, name), 'utf8')),
    );
    return texts.join();
  }

  return {
    ...setUp,
    /** Waits until the app has stored a lamp in its files. */
    untilStored: ({ deviceId }: SimulatedDevice) =>
      vi.waitFor(async () => expect((await readPlainFiles()).includes(deviceId)).toBe(true)),
    /**
     * Returns the names of the finished setup's secrets that are in the logs, or in files outside the folder "secrets".
     * The secrets themselves must not appear in the output of a test.
     */
    async findLeaks(): Promise<string[]> {
      const { aesKey, accessToken } = setUp.getContext();
      const secrets = {
        'Wi-Fi password': HOME_PASSWORD,
        'Wi-Fi password in hexadecimal, as lamps get it': Buffer.from(HOME_PASSWORD).toString('hex'),
        'lamp’s key': aesKey,
        'lamp’s token': accessToken,
      };
      const places = {
        logs: inspect(logs, { depth: 20, maxArrayLength: null, maxStringLength: null }),
        files: await vi.waitFor(readPlainFiles), // fails if a file is renamed while it is read
      };
      expect(places.logs.includes('Entering Step: FINISHED'), 'the setup was logged').toBe(true);
      return Object.entries(secrets).flatMap(([name, secret]) => {
        expect(secret.length, name).toBeGreaterThan(0);
        return Object.entries(places).flatMap(([place, text]) =>
          text.includes(secret) ? `${name} in the ${place}` : [],
        );
      });
    },
    async cleanUp(): Promise<void> {
      await setUp.cleanUp();
      logs.length = 0;
    },
  };
}

export type SetUpsWithLogs = Awaited<ReturnType<typeof startSetUpsWithLogs>>;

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
