import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { wifiSlice } from '#/devices/wifiSlice';
import { FirmwareUpdateService } from '#/firmware/engine/FirmwareUpdateService';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { launchDevices } from './launchDevices';

// After its start, the app searches for devices at home for some seconds. Then it checks for updates of their firmware.

const getResult = () => useUpdateQueueStore.getState().lastRefresh;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('a failed check for updates is repeated once the cloud is back', async () => {
  vi.spyOn(FirmwareUpdateService, 'checkUpdate')
    .mockRejectedValueOnce(new Error('The cloud is down'))
    .mockResolvedValue(undefined);
  const bringCloudBack = delayReadingFromCloud();
  const stop = launchWithLamp();
  await vi.advanceTimersByTimeAsync(9000);
  expect(getResult()).toBe('failed');

  bringCloudBack();
  await vi.advanceTimersByTimeAsync(0);

  expect(getResult()).toBe('complete');
  stop();
});

function launchWithLamp() {
  const store = createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice]);
  const lamp = createColourLamp('lamp', { onboardingComplete: true });
  store.dispatch(deviceActions.setDevices({ lamp }));
  return launchDevices({
    initiateCloudConnections: async () => {},
    enableCloudConnectionOnAllDevices: async () => {},
  });
}

/** Lets the app wait for data from the cloud until the returned function is called. */
function delayReadingFromCloud() {
  let finish = () => {};
  const untilRead = new Promise<void>((resolve) => (finish = resolve));
  vi.spyOn(homeSync, 'untilRead').mockReturnValueOnce(untilRead);
  return finish;
}
