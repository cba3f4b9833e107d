import { afterEach, expect, it, vi } from 'vitest';
import type { Connection } from '#/communication/connections/connection';
import { FirmwareUpdatePluginCollection } from './FirmwareUpdatePluginCollection';

afterEach(() => void vi.useRealTimers());

it.each([
  ['fails if the cloud refuses it', async () => ({ updateState: 'ERROR' }), 'ERROR'],
  ['counts as running if the cloud doesn’t refuse it', () => new Promise(() => {}), 'INSTALLING'],
])('an update of an older board %s', async (_, updateFW, updateState) => {
  vi.useFakeTimers();
  const client = { getSystemInfoLegacy: async () => ({}), updateFW };
  const connection = { localDeviceId: 'd', type: 'cloud', status: 'connected', client } as unknown;
  const image = { localDeviceId: 'd', firmwareImageId: 'i', firmwareVersion: '2', downloadUrl: 'http://x/i' };
  const end = new FirmwareUpdatePluginCollection()
    .getPlugin('w600')!
    .execute(image, { getConnection: () => connection as Connection });
  await vi.advanceTimersByTimeAsync(10_000);
  expect((await end).response).toEqual({ updateState });
});
