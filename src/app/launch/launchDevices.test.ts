import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { FirmwareUpdateService } from '#/firmware/engine/FirmwareUpdateService';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { launchDevices } from './launchDevices';

const happened: string[] = [];
/** What has happened since the last look. */
const take = () => happened.splice(0);
const note = (what: string) => async () => void happened.push(what);
const connections = {
  initiateCloudConnections: vi.fn(note('cloud')),
  enableCloudConnectionOnAllDevices: vi.fn(note('register')),
};

const openStore = () =>
  createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice], ({ type }) =>
    happened.push(type),
  );
let store: ReturnType<typeof openStore>;

beforeEach(() => {
  vi.useFakeTimers();
  take();
  store = openStore();
  vi.spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut').mockImplementation((time) => {
    happened.push(`scan ${time}`);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('brings the devices up in order, past a step that fails, and goes on looking until the end', async () => {
  const end = launchDevices(connections);
  connections.initiateCloudConnections.mockRejectedValueOnce(new Error('no cloud'));
  await vi.advanceTimersByTimeAsync(7999);
  // The cloud tells of devices that are off before the search has ended.
  expect(take()).toEqual(['cloud', 'scan 2000', 'scan 2000', 'scan 2000']);
  await vi.advanceTimersByTimeAsync(1);
  expect(connections.initiateCloudConnections).toHaveBeenCalledTimes(2);
  expect(take()).toEqual(['signal/configUpdate', 'signal/deviceIpUpdate', 'register']);
  await vi.advanceTimersByTimeAsync(2000);
  expect(take()).toEqual(['scan 3000']);
  await vi.advanceTimersByTimeAsync(14_000);
  expect(take()).toEqual(['cloud', 'cloud']);
  end();
  expect(vi.getTimerCount()).toBe(0);
});

it.each([0, 5000, 9000])('leaves nothing running when the user goes after %d ms', async (time) => {
  const end = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(time);
  end();
  take();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(take()).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
});

it('asks for updates once more when the cloud is there again', async () => {
  vi.spyOn(FirmwareUpdateService, 'checkUpdate')
    .mockResolvedValue(undefined)
    .mockRejectedValueOnce(new Error('no cloud'));
  let cloudIsBack = () => {};
  vi.spyOn(homeExchange, 'untilRead').mockReturnValueOnce(
    new Promise((resolve) => {
      cloudIsBack = resolve;
    }),
  );
  store.dispatch(
    deviceActions.setDevices({
      lamp: { localDeviceId: 'lamp', productId: 'lamp', onboardingComplete: true },
    }),
  );
  const end = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(9000);
  expect(useUpdateQueueStore.getState().lastRefresh).toBe('failed');
  cloudIsBack();
  await vi.advanceTimersByTimeAsync(0);
  expect(useUpdateQueueStore.getState().lastRefresh).toBe('complete');
  end();
});

it('looks for nothing at home over a mobile connection', async () => {
  store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  take();
  const end = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(0);
  expect(take()[0]).toBe('cloud');
  end();
});
