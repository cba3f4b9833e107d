import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Connection } from '#/communication/connections/connection';
import { FirmwareUpdatePluginCollection } from './FirmwareUpdatePluginCollection';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Older boards, named "w600", send nothing after an update command until they run the new version.
describe('an update of an older board through the cloud', () => {
  it('has failed if the cloud refuses it', async () => {
    const refuse = async () => ({ updateState: 'ERROR' });

    expect(await updateOverCloud(refuse)).toEqual({ updateState: 'ERROR' });
  });

  it('counts as running if the cloud hasn’t answered after ten seconds', async () => {
    const neverAnswer = () => new Promise(() => {});

    expect(await updateOverCloud(neverAnswer)).toEqual({ updateState: 'INSTALLING' });
  });
});

/** Updates a board through a cloud that responds like this. Returns the result after ten seconds. */
async function updateOverCloud(respond: () => Promise<unknown>) {
  const client = { updateFW: respond, getSystemInfoLegacy: async () => ({}) };
  const connection = { localDeviceId: 'lamp', type: 'cloud', status: 'connected', client };
  const image = {
    localDeviceId: 'lamp',
    firmwareImageId: 'image',
    firmwareVersion: '2',
    downloadUrl: 'http://cloud/image',
  };

  const olderBoard = new FirmwareUpdatePluginCollection().getPlugin('w600')!;
  const update = olderBoard.execute(image, { getConnection: () => connection as unknown as Connection });
  await vi.advanceTimersByTimeAsync(10_000);
  return (await update).response;
}
