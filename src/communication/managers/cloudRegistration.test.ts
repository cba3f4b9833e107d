import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { homeSync } from '../cloud/sync/sharedLists';
import { cloudDeviceIdUpdateSignal } from '../cloud/sync/syncSignals';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// The live channel is the app's open connection to the cloud. Each time it opens, the app registers its new devices.
describe('a connected lamp that the cloud does not know', () => {
  const REGISTRATION = 'POST /device';
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(async () => {
    home = new PretendHome();
    home.cloud.idOfNextDevice = 'id-in-cloud';
    lamp = home.addDevice('lamp', { cloudDeviceId: undefined });
    await home.startAndConnect();
    home.cloud.requests.length = 0; // only requests from now on count
  });
  afterEach(() => home.stop());

  async function reopenLiveChannel(): Promise<void> {
    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(0);
  }

  it('is registered when the live channel opens', async () => {
    await reopenLiveChannel();

    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('id-in-cloud');
    expect(home.cloud.requests.filter((request) => request === REGISTRATION)).toHaveLength(1);
  });

  it('gets its new id in the user’s automations, too', async () => {
    await reopenLiveChannel();

    // This signal makes the app replace the id in the automations.
    const signals = home.actions.filter(cloudDeviceIdUpdateSignal.match);
    expect(signals).toEqual([
      cloudDeviceIdUpdateSignal({ localDeviceId: 'lamp', cloudDeviceId: 'id-in-cloud' }),
    ]);
  });

  it('is registered the next time the channel opens if the first attempt has failed', async () => {
    home.cloud.refuse('/device', 500);
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBeUndefined();

    home.cloud.refusal = undefined; // the cloud accepts requests again
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('id-in-cloud');
  });

  // The registration would give the cloud the lamp's old token, which is no longer valid.
  it('is not registered if another phone has set it up again and registered it', async () => {
    const recordOfOtherPhone = { ...lamp.record, accessToken: 'new-token', cloudDeviceId: 'cloud-lamp' };
    // Before a registration, the app reads what other phones have changed.
    vi.spyOn(homeSync, 'untilRead').mockImplementationOnce(async () => {
      home.store.dispatch(deviceActions.updateDeviceWithoutSync(recordOfOtherPhone));
    });

    await reopenLiveChannel();

    expect(home.cloud.requests).not.toContain(REGISTRATION);
  });
});
