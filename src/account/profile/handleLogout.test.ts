import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { authService } from '#/communication/cloud/api/authService';
import { ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/records';
import { soundPlayer } from '#/platform/soundPlayer';
import { handleLogout } from './handleLogout';

const getPushSubscriptionId = vi.hoisted(() => vi.fn<() => Promise<string>>());
vi.mock('#/platform/push', () => ({ getPushSubscriptionId }));

beforeEach(() => {
  getPushSubscriptionId.mockReset().mockResolvedValue('');
  createTestStore([accountSlice, devicesSlice]);
  dispatch(accountActions.setAccountToken('token'));
  dispatch(deviceActions.addDevice(createColourLamp('lamp')));
});
afterEach(() => {
  vi.restoreAllMocks();
});

describe('a logout', () => {
  const spyOnDeletion = () => vi.spyOn(authService, 'deletePushToken');

  it('removes the phone from the cloud’s push service', async () => {
    getPushSubscriptionId.mockResolvedValue('phone');
    const deletion = spyOnDeletion().mockResolvedValue(undefined);

    await handleLogout();

    expect(deletion).toHaveBeenCalledExactlyOnceWith('token', { subscriptionId: 'phone' });
    expectLoggedOut();
  });

  it('succeeds even if the cloud doesn’t remove the phone', async () => {
    getPushSubscriptionId.mockResolvedValue('phone');
    const deletion = spyOnDeletion().mockRejectedValue(new Error('refused'));

    await handleLogout();

    expect(deletion).toHaveBeenCalledExactlyOnceWith('token', { subscriptionId: 'phone' });
    expectLoggedOut();
  });

  it.each([
    ['has no push id', async () => ''],
    ['can’t read its push id', () => Promise.reject(new Error('no service'))],
  ])('succeeds without a request if the phone %s', async (_, readPushId) => {
    getPushSubscriptionId.mockImplementation(readPushId);
    const deletion = spyOnDeletion();

    await handleLogout();

    expect(deletion).not.toHaveBeenCalled();
    expectLoggedOut();
  });

  it('succeeds within three seconds if the phone never receives its push id', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    getPushSubscriptionId.mockReturnValue(new Promise(() => {}));
    const deletion = spyOnDeletion();

    const loggedOut = handleLogout();
    await vi.advanceTimersByTimeAsync(3000);
    await loggedOut;

    expect(deletion).not.toHaveBeenCalled();
    expectLoggedOut();
  });

  function expectLoggedOut() {
    expect(getState().account.accountToken).toBe('');
    expect(getState().devices).toEqual({});
    expect(useAppLaunchStore.getState().userSettingsReadyState).toBe('cleanedAfterLogout');
  }

  it('removes even the state that a lamp reports while its link is closing', async () => {
    const reportState = vi.fn(() =>
      useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } }),
    );
    connectLamp({ release: reportState });

    await handleLogout();

    expect(reportState).toHaveBeenCalledOnce();
    expect(useConnectionStore.getState().connections).toEqual({});
    expect(useDeviceStateStore.getState().deviceState).toEqual({});
  });

  it('stops the sound of a scene', async () => {
    const stopSound = vi.spyOn(soundPlayer, 'reset');

    await handleLogout();

    expect(stopSound).toHaveBeenCalled();
  });
});

/** `release` is called when the link closes. */
function connectLamp({ release }: Pick<DeviceClient, 'release'>) {
  useConnectionStore.getState().setConnection({
    localDeviceId: 'lamp',
    type: ConnectionType.local,
    status: ConnectionStatus.connected,
    client: { release } as DeviceClient,
  });
}
