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

/** Three searches of 2 s each, and a pause of 2 s. */
const SEARCH_TIME = 8000;
/** The search, and a pause of 2 s after the devices have been registered. */
const LAUNCH_TIME = 10_000;

/** What has happened since the launch, including all actions in the store. */
let events: string[];
const connections = {
  initiateCloudConnections: vi.fn(async () => void events.push('connect to the cloud')),
  enableCloudConnectionOnAllDevices: vi.fn(async () => void events.push('register devices')),
};
let store: ReturnType<typeof createStore>;
const createStore = () =>
  createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice], ({ type }) => events.push(type));

beforeEach(() => {
  vi.useFakeTimers();
  events = [];
  store = createStore();
  vi.spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut').mockImplementation((time) => {
    events.push(`search for ${time} ms`);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('a launch', () => {
  let stop: () => void;
  beforeEach(() => {
    stop = launchDevices(connections);
    return () => stop();
  });

  it('connects to the cloud before the search has ended, because some devices may be offline', async () => {
    await vi.advanceTimersByTimeAsync(SEARCH_TIME - 1);

    expect(events).toEqual([
      'connect to the cloud',
      'search for 2000 ms',
      'search for 2000 ms',
      'search for 2000 ms',
    ]);
  });

  it('completes the connections after the search', async () => {
    await vi.advanceTimersByTimeAsync(SEARCH_TIME - 1);
    events = [];

    await vi.advanceTimersByTimeAsync(1);

    expect(events).toEqual([
      'connect to the cloud',
      'signal/configUpdate',
      'signal/deviceIpUpdate',
      'register devices',
    ]);
  });

  it('continues after a failed step', async () => {
    await vi.advanceTimersByTimeAsync(SEARCH_TIME - 1);
    events = [];
    connections.initiateCloudConnections.mockRejectedValueOnce(new Error('no cloud'));

    await vi.advanceTimersByTimeAsync(1);

    expect(events).toEqual(['signal/configUpdate', 'signal/deviceIpUpdate', 'register devices']);
  });

  it('ends with another search, and checks the connections to the cloud every 7 s from then on', async () => {
    await vi.advanceTimersByTimeAsync(LAUNCH_TIME - 1);
    events = [];

    await vi.advanceTimersByTimeAsync(1);
    expect(events).toEqual(['search for 3000 ms']);

    await vi.advanceTimersByTimeAsync(14_000);
    expect(events).toEqual(['search for 3000 ms', 'connect to the cloud', 'connect to the cloud']);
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

it('a failed check for updates is repeated once the cloud is back', async () => {
  let cloudIsBack = () => {};
  vi.spyOn(homeSync, 'untilRead').mockReturnValueOnce(
    new Promise((resolve) => {
      cloudIsBack = resolve;
    }),
  );
  vi.spyOn(FirmwareUpdateService, 'checkUpdate')
    .mockResolvedValue(undefined)
    .mockRejectedValueOnce(new Error('no cloud'));
  const lamp = createColourLamp('lamp', { onboardingComplete: true });
  store.dispatch(deviceActions.setDevices({ lamp }));
  const stop = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(LAUNCH_TIME - 1);
  expect(useUpdateQueueStore.getState().lastRefresh).toBe('failed');

  cloudIsBack();
  await vi.advanceTimersByTimeAsync(0);

  expect(useUpdateQueueStore.getState().lastRefresh).toBe('complete');
  stop();
});

it('on mobile data, the connections are completed without searching for devices at home first', async () => {
  store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  events = [];

  const stop = launchDevices(connections);
  await vi.advanceTimersByTimeAsync(0);

  expect(events).toEqual([
    'connect to the cloud',
    'signal/configUpdate',
    'signal/deviceIpUpdate',
    'register devices',
  ]);
  stop();
});
