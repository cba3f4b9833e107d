import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/records';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { FirmwareUpdateService } from '#/firmware/engine/FirmwareUpdateService';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { launchDevices } from './launchDevices';

// After its start, the app searches for devices at home for some seconds. Then it connects to them, and checks for updates
// of their firmware.

let startTime: number;
let store: ReturnType<typeof createTestStore>;
let stop = () => {};
/** What the app has done, each with the seconds since its start. */
const events: { second: number; event: string }[] = [];
const note = (event: string) => void events.push({ second: (Date.now() - startTime) / 1000, event });

beforeEach(() => {
  vi.useFakeTimers();
  startTime = Date.now();
  vi.spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut').mockImplementation((time = 0) =>
    note(`search for ${time / 1000} s`),
  );
  store = createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice], ({ type }) =>
    note(type),
  );
});
afterEach(() => {
  stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Starts to connect the devices of a user who is logged in. */
function launch({ isCloudDown = false } = {}): void {
  events.length = 0;
  stop = launchDevices({
    async initiateCloudConnections() {
      note('initiateCloudConnections');
      if (isCloudDown) throw new Error('The cloud is down');
    },
    enableCloudConnectionOnAllDevices: async () => note('enableCloudConnectionOnAllDevices'),
  });
}

/** Returns what the app does from one second to another. What happens at the second `to` itself isn't included. */
async function watch({ from, to }: { from: number; to: number }): Promise<string[]> {
  await vi.advanceTimersByTimeAsync(startTime + to * 1000 - 1 - Date.now());
  return events.filter(({ second }) => second >= from).map(({ second, event }) => `${second} s: ${event}`);
}

describe.each([
  ['works', { isCloudDown: false }],
  ['is down', { isCloudDown: true }],
])('after its start, while the cloud %s, the app', (_, cloud) => {
  it('searches for devices at home, and refreshes its cloud connections in the meantime', async () => {
    launch(cloud);

    expect(await watch({ from: 0, to: 8 })).toEqual([
      '0 s: initiateCloudConnections', // because only the cloud can report that a device is offline
      '0 s: search for 2 s',
      '2 s: search for 2 s',
      '4 s: search for 2 s',
    ]);
  });

  it('connects and registers all devices 2 s after the search', async () => {
    launch(cloud);

    expect(await watch({ from: 8, to: 10 })).toEqual([
      '8 s: initiateCloudConnections',
      '8 s: signal/configUpdate', // loads the product configurations
      '8 s: signal/deviceIpUpdate', // reads the addresses of the devices
      '8 s: enableCloudConnectionOnAllDevices',
    ]);
  });

  it('searches once more, then refreshes its cloud connections every 7 s', async () => {
    launch(cloud);

    expect(await watch({ from: 10, to: 25 })).toEqual([
      '10 s: search for 3 s',
      '17 s: initiateCloudConnections',
      '24 s: initiateCloudConnections',
    ]);
  });
});

it('the app connects all devices at once, without a search, if the phone uses mobile data', async () => {
  store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  launch();

  expect(await watch({ from: 0, to: 1 })).toEqual([
    '0 s: initiateCloudConnections',
    '0 s: signal/configUpdate',
    '0 s: signal/deviceIpUpdate',
    '0 s: enableCloudConnectionOnAllDevices',
  ]);
});

it.each([
  ['at once', 0],
  ['during the search', 5],
  ['after the search', 9],
  ['when all devices are connected', 30],
])('the app stops searching and connecting if the user logs out %s', async (_, seconds) => {
  launch();
  await vi.advanceTimersByTimeAsync(seconds * 1000);

  stop(); // as a logout does
  events.length = 0;

  await vi.advanceTimersByTimeAsync(100_000);
  expect(events).toEqual([]);
  expect(vi.getTimerCount()).toBe(0); // so nothing can happen later, either
});

it('a failed check for updates is repeated once the cloud is back', async () => {
  vi.spyOn(FirmwareUpdateService, 'checkUpdate')
    .mockRejectedValueOnce(new Error('The cloud is down'))
    .mockResolvedValue(undefined);
  let bringCloudBack = () => {};
  const untilRead = new Promise<void>((resolve) => (bringCloudBack = resolve));
  vi.spyOn(homeSync, 'untilRead').mockReturnValueOnce(untilRead);
  store.dispatch(deviceActions.setDevices({ lamp: createColourLamp('lamp', { onboardingComplete: true }) }));
  launch();
  await vi.advanceTimersByTimeAsync(9000);
  expect(useUpdateQueueStore.getState().lastRefresh).toBe('failed');

  bringCloudBack();
  await vi.advanceTimersByTimeAsync(0);

  expect(useUpdateQueueStore.getState().lastRefresh).toBe('complete');
});
