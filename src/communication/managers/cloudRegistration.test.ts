import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { homeSync } from '../cloud/sync/sharedLists';
import { cloudDeviceIdUpdateSignal } from '../cloud/sync/syncSignals';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// A lamp's setup can fail to register it with the cloud. The app tries that again each time that the live channel opens,
// which is its open connection to the cloud.
describe('a connected lamp that the cloud does not know', () => {
  const REGISTRATION = 'POST /device';
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(async () => {
    home = new PretendHome();
    home.cloud.idOfNextDevice = 'id-in-cloud';
    lamp = home.addDevice('lamp', { cloudDeviceId: undefined });
    await home.startAndConnect();
    home.cloud.takeRequests();
  });

  async function reopenLiveChannel(): Promise<void> {
    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(0);
  }

  it('is registered when the live channel opens', async () => {
    await reopenLiveChannel();

    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('id-in-cloud');
    expect(home.cloud.takeRequests().filter((request) => request === REGISTRATION)).toHaveLength(1);
  });

  // The user's automations contain the lamp's id in the cloud, and are updated by this signal.
  it('causes a signal with its new id', async () => {
    await reopenLiveChannel();

    expect(home.takeSignals(cloudDeviceIdUpdateSignal)).toEqual([
      { localDeviceId: 'lamp', cloudDeviceId: 'id-in-cloud' },
    ]);
  });

  it('is registered the next time if the first attempt has failed', async () => {
    home.cloud.emptyAnswer = { path: '/device', status: 500 };
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBeUndefined();

    home.cloud.emptyAnswer = undefined;
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('id-in-cloud');
  });

  it('is not registered again if another phone has registered it', async () => {
    const changed = { localDeviceId: 'lamp', cloudDeviceId: 'id-from-other-phone' };
    // The app learns this when it reads the home's settings from the cloud.
    vi.mocked(homeSync.untilRead).mockImplementation(async () => {
      home.store.dispatch(deviceActions.updateDeviceWithoutSync(changed));
    });

    await reopenLiveChannel();

    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('id-from-other-phone');
    expect(home.cloud.takeRequests()).not.toContain(REGISTRATION);
  });
});
