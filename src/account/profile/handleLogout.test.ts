import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { authService } from '#/communication/cloud/api/authService';
import { ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { PlayMode, soundPlayer } from '#/platform/soundPlayer';
import { handleLogout } from './handleLogout';

const getPushSubscriptionId = vi.hoisted(() => vi.fn<() => Promise<string>>());
vi.mock('#/platform/push', () => ({ getPushSubscriptionId }));

/** Creates the store that the whole app uses during a test. */
const openStore = () => createTestStore([accountSlice, devicesSlice]);
let store: ReturnType<typeof openStore>;

beforeEach(() => {
  vi.useFakeTimers();
  getPushSubscriptionId.mockReset().mockResolvedValue('');
  store = openStore();
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(deviceActions.addDevice(createColourLamp('lamp')));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

describe('a logout', () => {
  const spyOnDeletion = () => vi.spyOn(authService, 'deletePushToken');

  it('removes the phone from the cloud’s push service', async () => {
    getPushSubscriptionId.mockResolvedValue('phone');
    const deletion = spyOnDeletion().mockResolvedValue(undefined);

    await logOut();

    expect(deletion).toHaveBeenCalledExactlyOnceWith('token', { subscriptionId: 'phone' });
    expectLoggedOut();
  });

  it('succeeds even if the cloud doesn’t remove the phone', async () => {
    getPushSubscriptionId.mockResolvedValue('phone');
    const deletion = spyOnDeletion().mockRejectedValue(new Error('refused'));

    await logOut();

    expect(deletion).toHaveBeenCalledExactlyOnceWith('token', { subscriptionId: 'phone' });
    expectLoggedOut();
  });

  it.each([
    ['has no push id', async () => ''],
    ['can’t read its push id', () => Promise.reject(new Error('no service'))],
    ['never receives its push id', () => new Promise<string>(() => {})],
  ])('succeeds without a request if the phone %s', async (_, readPushId) => {
    getPushSubscriptionId.mockImplementation(readPushId);
    const deletion = spyOnDeletion();

    await logOut();

    expect(deletion).not.toHaveBeenCalled();
    expectLoggedOut();
  });

  async function logOut() {
    const longerThanTimeout = 3000;
    const loggedOut = handleLogout();
    await vi.advanceTimersByTimeAsync(longerThanTimeout);
    await loggedOut;
  }

  function expectLoggedOut() {
    expect(store.getState().account.accountToken).toBe('');
    expect(store.getState().devices).toEqual({});
    expect(useAppLaunchStore.getState().userSettingsReadyState).toBe('cleanedAfterLogout');
  }
});

it('a logout removes all device states, even one that a link reports while it is closing', async () => {
  const reportLampState = () =>
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
  reportLampState();
  useConnectionStore.getState().setConnection({
    localDeviceId: 'lamp',
    type: ConnectionType.local,
    status: ConnectionStatus.connected,
    // Closing the link releases its client, which then reports once more.
    client: { release: reportLampState } as Partial<DeviceClient> as DeviceClient,
  });

  await handleLogout();

  expect(useConnectionStore.getState().connections).toEqual({});
  expect(useDeviceStateStore.getState().deviceState).toEqual({});
});

it('a logout stops the sound of a scene', async () => {
  const stopAudio = vi.fn();
  class TestAudio extends EventTarget {
    load = stopAudio; // the player stops a sound by removing its address and calling `load`
    removeAttribute() {}
  }
  vi.stubGlobal('Audio', TestAudio);
  vi.stubGlobal('navigator', {}); // a phone without media controls
  soundPlayer.add({ id: '1', url: 'rain.mp3', title: 'Rain', playMode: PlayMode.Normal });
  expect(stopAudio).not.toHaveBeenCalled();

  await handleLogout();

  expect(stopAudio).toHaveBeenCalled();
  expect(soundPlayer.getState().activeTrack).toBeNull();
});
