import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { homeSync } from '../cloud/sync/sharedLists';
import { cloudDeviceIdUpdateSignal } from '../cloud/sync/syncSignals';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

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
    // This signal makes the app use the new id in the user's automations.
    const signals = home.actions.filter(cloudDeviceIdUpdateSignal.match);
    expect(signals).toEqual([
      cloudDeviceIdUpdateSignal({ localDeviceId: 'lamp', cloudDeviceId: 'id-in-cloud' }),
    ]);
  });

  it('is registered the next time the channel opens if the first attempt has failed', async () => {
    home.cloud.refuse('/device', 500);
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBeUndefined();

    home.cloud.refusal = undefined;
    await reopenLiveChannel();
    expect(home.recordOf(lamp)?.cloudDeviceId).toBe('id-in-cloud');
  });

  it('is not registered with its old token if another phone has set it up again', async () => {
    // Before the registration, the app reads the home's latest settings, which contain the lamp's new record.
    vi.spyOn(homeSync, 'untilRead').mockImplementationOnce(async () => {
      const newRecord = { ...lamp.record, accessToken: 'new-token', cloudDeviceId: 'cloud-lamp' };
      home.store.dispatch(deviceActions.updateDeviceWithoutSync(newRecord));
    });

    await reopenLiveChannel();

    expect(home.cloud.requests).not.toContain(REGISTRATION);
  });
});
