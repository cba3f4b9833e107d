import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { FirmwareUpdateService } from '#/firmware/engine/FirmwareUpdateService';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { launchDevices } from './launchDevices';

const events: string[] = [];
/** Returns what has happened since the last call. */
const takeEvents = () => events.splice(0);
const record = (what: string) => async () => void events.push(what);
const connections = {
  initiateCloudConnections: vi.fn(record('cloud')),
  enableCloudConnectionOnAllDevices: vi.fn(record('register')),
};

const openStore = () =>
  createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice], ({ type }) => events.push(type));
let store: ReturnType<typeof openStore>;

beforeEach(() => {
  vi.useFakeTimers();
  takeEvents();
  store = openStore();
  vi.spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut').mockImplementation((time) => {
    events.push(`scan ${time}`);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('runs all steps in order, even if one fails, and checks the connections until it is stopped', async () => {
  const end = launchDevices(connections);
  connections.initiateCloudConnections.mockRejectedValueOnce(new Error('no cloud'));
  await vi.advanceTimersByTimeAsync(7999);
  // The cloud connections are opened before the search has ended, because some devices may be offline.
  expect(takeEvents()).toEqual(['cloud', 'scan 2000', 'scan 2000', 'scan 2000']);
  await vi.advanceTimersByTimeAsync(1);
  expect(connections.initiateCloudConnections).toHaveBeenCalledTimes(2);
  expect(takeEvents()).toEqual(['signal/configUpdate', 'signal/deviceIpUpdate', 'register']);
  await vi.advanceTimersByTimeAsync(2000);
  expect(takeEvents()).toEqual(['scan 3000']);
  await vi.advanceTimersByTimeAsync(14_000);
  expect(takeEvents()).toEqual(['cloud', 'cloud']);
  end();
  expect(vi.getTimerCount()).toBe(0);
});

it.each([0, 5000, 9000])('leaves nothing running if it is stopped after %d ms', async (time) => {
  const end = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(time);
  end();
  takeEvents();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(takeEvents()).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
});

it('checks for updates again once the cloud is back', async () => {
  vi.spyOn(FirmwareUpdateService, 'checkUpdate')
    .mockResolvedValue(undefined)
    .mockRejectedValueOnce(new Error('no cloud'));
  let cloudIsBack = () => {};
  vi.spyOn(homeSync, 'untilRead').mockReturnValueOnce(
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

it('does not search for devices at home on mobile data', async () => {
  store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  takeEvents();
  const end = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(0);
  expect(takeEvents()[0]).toBe('cloud');
  end();
});
