import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { authService } from '#/communication/cloud/api/authService';
import { ConnectionStatus, ConnectionType } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { PlayMode, soundPlayer } from '#/platform/soundPlayer';
import { handleLogout } from './handleLogout';

const push = vi.hoisted(() => ({ getPushSubscriptionId: vi.fn<() => Promise<string>>() }));
vi.mock('#/platform/push', () => push);

const openStore = () => createTestStore([accountSlice, devicesSlice]);
let store: ReturnType<typeof openStore>;
const lamp = { localDeviceId: 'lamp' } as DeviceRecord;

beforeEach(() => {
  vi.useFakeTimers();
  store = openStore();
  store.dispatch(accountActions.setAccountToken('old'));
  store.dispatch(deviceActions.addDevice(lamp));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const reject = () => Promise.reject(new Error('refused'));

it.each([
  [
    'the cloud removes the phone',
    async () => 'phone',
    async () => {},
    [['old', { subscriptionId: 'phone' }]],
  ],
  ['removing the phone fails', async () => 'phone', reject, [['old', { subscriptionId: 'phone' }]]],
  ['the phone has no push id', async () => '', reject, []],
  ['the push id can’t be read', reject, reject, []],
  ['the push id never arrives', () => new Promise<string>(() => {}), reject, []],
])('always logs out: %s', async (_, readId, answer, expectedCalls) => {
  push.getPushSubscriptionId.mockImplementation(readId);
  const deletePushToken = vi.spyOn(authService, 'deletePushToken').mockImplementation(answer);
  const ended = handleLogout();
  await vi.advanceTimersByTimeAsync(3000);
  await ended;
  expect(deletePushToken.mock.calls).toEqual(expectedCalls);
  expect(store.getState()).toMatchObject({ account: { accountToken: '' }, devices: {} });
  expect(useAppLaunchStore.getState().userSettingsReadyState).toBe('cleanedAfterLogout');
});

it('removes all device states, even one that a link reports while closing', async () => {
  push.getPushSubscriptionId.mockResolvedValue('');
  const { updateDeviceState } = useDeviceStateStore.getState();
  const report = () => updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
  report();
  useConnectionStore.getState().setConnection({
    localDeviceId: 'lamp',
    type: ConnectionType.local,
    status: ConnectionStatus.connected,
    client: { release: report } as Partial<DeviceClient> as DeviceClient,
  });
  await handleLogout();
  expect(useConnectionStore.getState().connections).toEqual({});
  expect(useDeviceStateStore.getState().deviceState).toEqual({});
});

it('stops the sound of a scene', async () => {
  push.getPushSubscriptionId.mockResolvedValue('');
  const load = vi.fn();
  vi.stubGlobal(
    'Audio',
    class extends EventTarget {
      load = load;
      removeAttribute() {}
    },
  );
  vi.stubGlobal('navigator', {});
  soundPlayer.add({ id: '1', url: 'rain.mp3', title: 'Rain', playMode: PlayMode.Normal });
  await handleLogout();
  expect(load).toHaveBeenCalled();
  expect(soundPlayer.getState().activeTrack).toBeNull();
});
