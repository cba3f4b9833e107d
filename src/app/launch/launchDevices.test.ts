import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { FirmwareUpdateService } from '#/firmware/engine/FirmwareUpdateService';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { launchDevices } from './launchDevices';

// After a start or a login, the app looks for devices at home, and then connects the rest through the cloud.
const SEARCH_END = 8000; // after three searches of 2 s each, and a pause of 2 s
const LAUNCH_END = 10_000; // after another pause of 2 s

/** What the app has done, except for checks for firmware updates. Includes all actions in the store. */
let events: string[];
const connections = {
  initiateCloudConnections: vi.fn(async () => void events.push('connect to the cloud')),
  enableCloudConnectionOnAllDevices: vi.fn(async () => void events.push('register devices')),
};
let store: ReturnType<typeof createRecordingStore>;

beforeEach(() => {
  vi.useFakeTimers();
  events = [];
  store = createRecordingStore();
  vi.spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut').mockImplementation((time = 0) => {
    events.push(`search for ${time / 1000} s`);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the launch', () => {
  let stop: () => void;
  beforeEach(() => {
    stop = launchDevices(connections);
  });
  afterEach(() => stop());

  it('connects to the cloud while it still searches at home, because some devices may be offline', async () => {
    await vi.advanceTimersByTimeAsync(SEARCH_END - 1);

    expect(events).toEqual(['connect to the cloud', 'search for 2 s', 'search for 2 s', 'search for 2 s']);
  });

  it('connects to the cloud again after the search, and registers all devices', async () => {
    expect(await findEventsAt(SEARCH_END)).toEqual([
      'connect to the cloud',
      'load product configurations',
      'read device addresses',
      'register devices',
    ]);
  });

  it('continues after the search even if the cloud can’t be reached', async () => {
    // The first connection was opened when the launch began. This is the one after the search.
    connections.initiateCloudConnections.mockRejectedValueOnce(new Error('no cloud'));

    expect(await findEventsAt(SEARCH_END)).toEqual([
      'load product configurations',
      'read device addresses',
      'register devices',
    ]);
  });

  it('ends with another search', async () => {
    expect(await findEventsAt(LAUNCH_END)).toEqual(['search for 3 s']);
  });

  /** Lets the launch go on until this time, and returns only what happens at that moment. */
  async function findEventsAt(time: number): Promise<string[]> {
    await vi.advanceTimersByTimeAsync(time - 1);
    events = [];
    await vi.advanceTimersByTimeAsync(1);
    return events;
  }

  it('is followed by a check of the connections to the cloud every 7 s', async () => {
    await vi.advanceTimersByTimeAsync(LAUNCH_END);
    events = [];

    await vi.advanceTimersByTimeAsync(6999);
    expect(events).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(events).toEqual(['connect to the cloud']);

    await vi.advanceTimersByTimeAsync(7000);
    expect(events).toEqual(['connect to the cloud', 'connect to the cloud']);
  });

  it.each([
    ['at once', 0],
    ['during the search', 5000],
    ['after the search', 9000],
    ['after its end', 30_000],
  ])('leaves nothing running if it is stopped %s', async (_, time) => {
    await vi.advanceTimersByTimeAsync(time);

    stop();
    events = [];
    await vi.advanceTimersByTimeAsync(60_000);

    expect(events).toEqual([]);
    expect(vi.getTimerCount()).toBe(0);
  });
});

it('on mobile data, devices are connected at once, without a search at home', async () => {
  store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  events = [];

  const stop = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(0);

  expect(events).toEqual([
    'connect to the cloud',
    'load product configurations',
    'read device addresses',
    'register devices',
  ]);
  stop();
});

it('a failed check for updates is repeated once the cloud is back', async () => {
  const { bringCloudBack } = failFirstCheckForUpdates();
  const lamp = createColourLamp('lamp', { onboardingComplete: true });
  store.dispatch(deviceActions.setDevices({ lamp }));
  const stop = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(LAUNCH_END - 1); // The check after the search has failed.
  expect(useUpdateQueueStore.getState().lastRefresh).toBe('failed');

  bringCloudBack();
  await vi.advanceTimersByTimeAsync(0);

  expect(useUpdateQueueStore.getState().lastRefresh).toBe('complete');
  stop();
});

/** Simulates a cloud that is down during the first check for updates, until the test brings it back. */
function failFirstCheckForUpdates() {
  vi.spyOn(FirmwareUpdateService, 'checkUpdate')
    .mockRejectedValueOnce(new Error('no cloud'))
    .mockResolvedValue(undefined);
  let bringCloudBack = () => {};
  const cloudIsBack = new Promise<void>((resolve) => {
    bringCloudBack = resolve;
  });
  vi.spyOn(homeSync, 'untilRead').mockReturnValueOnce(cloudIsBack); // The app waits until it can read the home again.
  return { bringCloudBack };
}

/** Creates a store that adds all its actions to `events`. */
function createRecordingStore() {
  const slices = [accountSlice, connectionsSlice, devicesSlice, wifiSlice];
  /** What other parts of the app do when they receive these actions. */
  const tasks: Record<string, string> = {
    'signal/configUpdate': 'load product configurations',
    'signal/deviceIpUpdate': 'read device addresses',
  };
  return createTestStore(slices, ({ type }) => events.push(tasks[type] ?? type));
}
