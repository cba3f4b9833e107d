import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { devicesSlice } from '#/devices/devicesSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { launchDevices } from './launchDevices';

// After a start or a login, the app searches for devices at home. Then it connects the rest through the cloud.
const SEARCH_END = 8000; // after three searches of 2 s each, and a pause of 2 s
const LAUNCH_END = 10_000; // after another pause of 2 s

/** What the app does, in this order. */
let events: string[];
let store: ReturnType<typeof createStore>;
let stop: () => void;

const createStore = () =>
  createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice], ({ type }) => {
    // Other parts of the app do the work when they receive these two actions.
    if (type === 'signal/configUpdate') events.push('load product configurations');
    else if (type === 'signal/deviceIpUpdate') events.push('read device addresses');
    else events.push(type);
  });

function launch({ isCloudDown = false } = {}) {
  stop = launchDevices({
    async initiateCloudConnections() {
      events.push('connect to the cloud');
      if (isCloudDown) throw new Error('The cloud is down');
    },
    enableCloudConnectionOnAllDevices: async () => events.push('register devices'),
  });
}

beforeEach(() => {
  vi.useFakeTimers();
  events = [];
  store = createStore();
  vi.spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut').mockImplementation((time = 0) => {
    events.push(`search for ${time / 1000} s`);
  });
});
afterEach(() => {
  stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('the launch connects to the cloud during the search, because some devices may be offline', async () => {
  launch();

  await vi.advanceTimersByTimeAsync(SEARCH_END - 1);

  expect(events).toEqual(['connect to the cloud', 'search for 2 s', 'search for 2 s', 'search for 2 s']);
});

it('the launch connects and registers all devices after the search', async () => {
  launch();

  expect(await takeEventsAtExactly(SEARCH_END)).toEqual([
    'connect to the cloud',
    'load product configurations',
    'read device addresses',
    'register devices',
  ]);
});

it('the launch continues while the cloud is down', async () => {
  launch({ isCloudDown: true });

  expect(await takeEventsAtExactly(SEARCH_END)).toEqual([
    'connect to the cloud',
    'load product configurations',
    'read device addresses',
    'register devices',
  ]);
});

it('the launch ends with another search', async () => {
  launch();

  expect(await takeEventsAtExactly(LAUNCH_END)).toEqual(['search for 3 s']);
});

it('on mobile data, the launch connects at once, without a search', async () => {
  store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  events = [];

  launch();
  await vi.advanceTimersByTimeAsync(0);

  expect(events).toEqual([
    'connect to the cloud',
    'load product configurations',
    'read device addresses',
    'register devices',
  ]);
});

it('after the launch, the app checks its connection to the cloud every 7 s', async () => {
  launch();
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
])('nothing keeps running if the launch is stopped %s', async (_, time) => {
  launch();
  await vi.advanceTimersByTimeAsync(time);

  stop();
  events = [];
  await vi.advanceTimersByTimeAsync(60_000);

  expect(events).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
});

/** Lets the launch go on until this time, and returns only what happens at that moment. */
async function takeEventsAtExactly(time: number): Promise<string[]> {
  await vi.advanceTimersByTimeAsync(time - 1);
  events = [];
  await vi.advanceTimersByTimeAsync(1);
  return events;
}
