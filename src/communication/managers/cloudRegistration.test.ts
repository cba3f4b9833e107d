import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { homeSync } from '../cloud/sync/sharedLists';
import { cloudDeviceIdUpdateSignal } from '../cloud/sync/syncSignals';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

describe('a connected lamp that the cloud does not know', () => {
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(async () => {
    home = new PretendHome();
    lamp = home.addDevice('lamp', { cloudDeviceId: undefined });
    await home.startAndConnect();
    home.cloud.requests.length = 0;
  });
  afterEach(() => home.stop());

  async function reopenLiveChannel(): Promise<void> {
    home.cloud.sendEvent('connect');
    await vi.advanceTimersByTimeAsync(0);
  }

  it('is registered when the live channel opens', async () => {
    await reopenLiveChannel();

    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('new-lamp');
    expect(home.cloud.requests.filter((request) => request === 'POST /device')).toHaveLength(1);
    expect(home.actions.filter(cloudDeviceIdUpdateSignal.match).map(({ payload }) => payload)).toEqual([
      { localDeviceId: 'lamp', cloudDeviceId: 'new-lamp' },
    ]);
  });

  it('is registered the next time if that has failed', async () => {
    home.cloud.refuse('/device', 500);
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBeUndefined();

    home.cloud.refusal = undefined;
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('new-lamp');
  });

  it('is not registered with its old key if another phone has set it up again', async () => {
    vi.spyOn(homeSync, 'untilRead').mockImplementationOnce(async () => {
      const newRecord = { ...lamp.record, accessToken: 'new-token', cloudDeviceId: 'cloud-lamp' };
      home.store.dispatch(deviceActions.updateDeviceWithoutSync(newRecord));
    });

    await reopenLiveChannel();

    expect(home.cloud.requests).not.toContain('POST /device');
  });
});
