import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Connection } from '#/communication/connections/connection';
import { FirmwareUpdatePluginCollection } from './FirmwareUpdatePluginCollection';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('an update of an older board through the cloud', () => {
  it('has failed if the cloud refuses it', async () => {
    const result = await updateThroughCloud(async () => ({ updateState: 'ERROR' }));
    expect(result.response).toEqual({ updateState: 'ERROR' });
  });

  it('counts as running if the cloud doesn’t refuse it within a few seconds', async () => {
    const result = await updateThroughCloud(() => new Promise(() => {}));
    expect(result.response).toEqual({ updateState: 'INSTALLING' });
  });
});

async function updateThroughCloud(updateFW: () => Promise<unknown>) {
  const client = { getSystemInfoLegacy: async () => ({}), updateFW };
  const connection = { localDeviceId: 'lamp', type: 'cloud', status: 'connected', client } as unknown;
  const getConnection = () => connection as Connection;
  const image = {
    localDeviceId: 'lamp',
    firmwareImageId: 'image',
    firmwareVersion: '2',
    downloadUrl: 'http://cloud/image',
  };

  const result = new FirmwareUpdatePluginCollection().getPlugin('w600')!.execute(image, { getConnection });
  await vi.advanceTimersByTimeAsync(10_000);
  return result;
}
