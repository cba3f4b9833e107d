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

/*
 * After a start or a login, the app looks for devices at home, and connects the rest through the cloud:
 *   at 0 s: the search begins, and lasts 8 s; it consists of three short searches
 *   at 8 s: the devices are connected
 *   at 10 s: the launch is complete, and one more search begins
 */
const SEARCH_END = 8000;
const LAUNCH_END = 10_000;

/** What has happened since the launch, including all actions in the store. */
let events: string[];
const connections = {
  initiateCloudConnections: vi.fn(async () => void events.push('connect to the cloud')),
  enableCloudConnectionOnAllDevices: vi.fn(async () => void events.push('register devices')),
};
/** Actions that make other parts of the app do something. */
const signals: Record<string, string> = {
  'signal/configUpdate': 'load product configurations',
  'signal/deviceIpUpdate': 'read device addresses',
};
let store: ReturnType<typeof createStore>;
const createStore = () =>
  createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice], ({ type }) =>
    events.push(signals[type] ?? type),
  );

beforeEach(() => {
  vi.useFakeTimers();
  events = [];
  store = createStore();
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
    return () => stop();
  });

  it('connects to the cloud while it still searches at home, because some devices may be offline', async () => {
    await vi.advanceTimersByTimeAsync(SEARCH_END - 1);

    expect(events).toEqual(['connect to the cloud', 'search for 2 s', 'search for 2 s', 'search for 2 s']);
  });

  describe('after the search', () => {
    beforeEach(async () => {
      await vi.advanceTimersByTimeAsync(SEARCH_END - 1);
      events = [];
    });

    it('connects and registers all devices', async () => {
      await vi.advanceTimersByTimeAsync(1);

      expect(events).toEqual([
        'connect to the cloud',
        'load product configurations',
        'read device addresses',
        'register devices',
      ]);
    });

    it('continues even if the cloud can’t be reached', async () => {
      connections.initiateCloudConnections.mockRejectedValueOnce(new Error('no cloud'));

      await vi.advanceTimersByTimeAsync(1);

      expect(events).toEqual(['load product configurations', 'read device addresses', 'register devices']);
    });
  });

  it('ends with another search', async () => {
    await vi.advanceTimersByTimeAsync(LAUNCH_END - 1);
    events = [];

    await vi.advanceTimersByTimeAsync(1);

    expect(events).toEqual(['search for 3 s']);
  });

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

it('if the check for updates fails, it is repeated once the cloud is back', async () => {
  let bringCloudBack = () => {};
  const untilCloudIsBack = new Promise<void>((resolve) => {
    bringCloudBack = resolve;
  });
  vi.spyOn(homeSync, 'untilRead').mockReturnValueOnce(untilCloudIsBack); // how the app learns that the cloud is back
  vi.spyOn(FirmwareUpdateService, 'checkUpdate')
    .mockRejectedValueOnce(new Error('no cloud'))
    .mockResolvedValue(undefined);
  const lamp = createColourLamp('lamp', { onboardingComplete: true });
  store.dispatch(deviceActions.setDevices({ lamp }));
  const stop = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(LAUNCH_END - 1);
  expect(useUpdateQueueStore.getState().lastRefresh).toBe('failed');

  bringCloudBack();
  await vi.advanceTimersByTimeAsync(0);

  expect(useUpdateQueueStore.getState().lastRefresh).toBe('complete');
  stop();
});
