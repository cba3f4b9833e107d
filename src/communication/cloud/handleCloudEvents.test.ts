import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { DeviceClient } from '../clients/deviceClient';
import { handleFirmwareReports } from '../clients/firmwareReports';
import { publishState } from '../clients/publishState';
import type { Connection } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import { cloudHealthCheck } from './api/cloudHealthCheck';
import { handleCloudEvents } from './handleCloudEvents';
import { settingsSyncSlice } from './sync/settingsSyncSlice';

vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} }));
vi.mock('#/platform/network', async (original) => ({
  ...(await original<object>()),
  getNetworkState: async () => ({ isConnected: true }),
}));

/** The cloud's end of the channel. */
const handlers = new Map<string, (payload: unknown) => void>();
const emit = (event: string, payload?: unknown) => handlers.get(event)?.(payload);
const channel = {
  on: (event: string, handler: (payload: unknown) => void) => handlers.set(event, handler),
  off: (event: string) => handlers.delete(event),
};

const ping = vi.fn();
const request = vi.fn();
const discover = vi.fn();
let lastCommandAt: number;
let actions: string[];

/** Adds a connected device. */
function connect(localDeviceId: string, type: Connection['type'], productId = '@tovra.cleaning.zr2') {
  const client = {
    device: { localDeviceId, productId },
    ping,
    request,
    release: () => {},
    getLatestSendCommandTimeStamp: () => lastCommandAt,
  } as unknown as DeviceClient;
  useConnectionStore.getState().setConnection({ localDeviceId, type, status: 'connected', client });
}
const stateOf = (localDeviceId: string) => useDeviceStateStore.getState().deviceState[localDeviceId];

let stop: () => void;
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  actions = [];
  lastCommandAt = 0;
  createTestStore([accountSlice, devicesSlice, settingsSyncSlice], ({ type }) => actions.push(type));
  dispatch(accountActions.setAccountToken('t'));
  stop = handleCloudEvents(channel, discover);
  actions.length = 0;
});
afterEach(() => {
  stop();
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
  vi.useRealTimers();
});

it('reports a channel that opened before the app was listening', () => {
  stop();
  stop = handleCloudEvents({ ...channel, connected: true }, discover);
  expect(actions).toEqual(['signal/channelOpen']);
});

it('probes the cloud if the live channel can’t be opened', async () => {
  const start = vi.spyOn(cloudHealthCheck, 'startUnlessRunning').mockReturnValue();
  emit('connect_error', new Error('websocket error'));
  await vi.waitFor(() => expect(start).toHaveBeenCalled());
});

describe('a device’s connection to the cloud', () => {
  it.each([
    ['appears', 1, undefined, { connected: true }],
    ['is lost before it was known', 1, undefined, { connected: false }],
    ['is lost', 1, true, { connected: false }],
    ['is not mentioned', 1, true, { brightness: 1 }],
    ['stays', 0, true, { connected: true, brightness: 1 }],
  ])('that %s causes %i checks of the link at home', (_, checks, before, state) => {
    connect('a', 'local');
    if (before !== undefined)
      useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'a', state: { connected: before } });
    emit('deviceState', { deviceId: 'a', state });
    expect(ping).toHaveBeenCalledTimes(checks);
    expect(actions.filter((type) => type === 'signal/repeatBroadcast')).toHaveLength(checks);
    expect(stateOf('a')).toEqual({ ...(before !== undefined && { connected: before }), ...state });
    expect(discover).toHaveBeenCalledTimes('connected' in state && state.connected ? 1 : 0);
  });
});

it('accepts a vacuum’s reports only while it is connected through the cloud', () => {
  connect('home', 'local');
  connect('away', 'cloud');
  connect('lamp', 'cloud', '@tovra.lighting.cw-ww.gu10');
  for (const deviceId of ['home', 'away', 'lamp', 'unknown'])
    emit('syncCleaningDeviceState', { deviceId, state: { battery: 5 } });
  expect(Object.keys(useDeviceStateStore.getState().deviceState)).toEqual(['away']);
});

describe('the firmware version that the cloud reports for a device', () => {
  const installing: DeviceRecord = {
    localDeviceId: 'a',
    productId: 'p',
    updateState: 'INSTALLING',
    firmwareUpdateTargetVersion: 'V1.2',
  };
  it.each([
    ['ends the update to this version', installing, 1],
    [
      'is ignored if another version is being installed',
      { ...installing, firmwareUpdateTargetVersion: 'V1.3' },
      0,
    ],
    ['is ignored if nothing is being installed', { ...installing, updateState: 'INSTALLED' }, 0],
  ] as [string, DeviceRecord, number][])('%s', (_, device, reports) => {
    const take = vi.fn();
    handleFirmwareReports(take);
    dispatch(deviceActions.addDevice(device));
    emit('syncFirmwareVersion', { localDeviceId: 'a', fwversion: 'v1.2', mcu: '7' });
    expect(take).toHaveBeenCalledTimes(reports);
    if (reports)
      expect(take.mock.calls[0]![0]).toMatchObject({ device, data: { fwVersion: 'v1.2', mcu: '7' } });
  });
});

it('ignores invalid events, and all events while nobody is logged in', () => {
  emit('deviceState', { deviceId: 'a' });
  emit('syncDeviceState', null);
  dispatch(accountActions.logout());
  emit('syncDeviceState', { deviceState: [{ deviceId: 'a', state: { status: 'on' } }] });
  expect(stateOf('a')).toBeUndefined();
});

describe('an air purifier', () => {
  const report = (update: object) => emit('syncAirPuvraState', { localDeviceId: 'a', ...update });
  beforeEach(() => {
    dispatch(deviceActions.addDevice({ localDeviceId: 'a', productId: 'p' }));
    connect('a', 'cloud');
  });

  it('is updated once per burst of reports', () => {
    report({ p_level: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 2, child_lock: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 3 });
    vi.advanceTimersByTime(1999);
    expect(stateOf('a')).toBeUndefined();
    vi.advanceTimersByTime(1);
    expect(stateOf('a')).toEqual({ p_level: 3, child_lock: 1 });
  });

  it('is not updated after its user has logged out', () => {
    report({ p_level: 1 });
    dispatch(deviceActions.resetDeviceList());
    vi.advanceTimersByTime(10_000);
    expect(stateOf('a')).toBeUndefined();
  });

  it('that reports all the time is updated every four seconds', () => {
    report({ p_level: 1 });
    for (let second = 1; second < 4; second++) {
      vi.advanceTimersByTime(1000);
      report({ aqi_num: second });
    }
    vi.advanceTimersByTime(999);
    expect(stateOf('a')).toBeUndefined();
    vi.advanceTimersByTime(1);
    expect(stateOf('a')).toEqual({ p_level: 1, aqi_num: 3 });
  });

  it.each([
    ['after a command', 0],
    ['after a command, even if the phone’s clock was set back since', 3_600_000],
  ])('shows changes that it reports %s, without a request for its state', (_, setBack) => {
    lastCommandAt = Date.now();
    vi.advanceTimersByTime(1500);
    vi.setSystemTime(Date.now() - setBack);
    report({ child_lock: 1 });
    vi.advanceTimersByTime(2000);
    expect(stateOf('a')).toEqual({ child_lock: 1 });
    expect(request).not.toHaveBeenCalled();
  });

  it('keeps showing a value that is being sent to its group', () => {
    report({ p_level: 1, child_lock: 1 });
    vi.advanceTimersByTime(1500);
    void pendingCommandsOf('a').submit({ p_level: 4 }, { deliver: () => new Promise(() => {}) });
    vi.advanceTimersByTime(500);
    expect(stateOf('a')).toEqual({ child_lock: 1 });
  });

  it.each([
    ['the only report', []],
    ['one of two reports', [2500]],
    ['one of many reports', [1000, 2000, 3000]],
  ])('gets a request for its state if %s may be older than the last command', (_, more) => {
    report({ p_level: 1 });
    for (const time of more) setTimeout(() => report({ aqi_num: time }), time);
    vi.advanceTimersByTime(1000);
    lastCommandAt = Date.now();
    vi.advanceTimersByTime(2999);
    expect(request).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(request).toHaveBeenCalledOnce();
    vi.advanceTimersByTime(10_000);
    expect(stateOf('a')).toBeUndefined();
    report({ p_level: 4 });
    vi.advanceTimersByTime(2000);
    expect(stateOf('a')).toEqual({ p_level: 4 });
    expect(request).toHaveBeenCalledOnce();
  });
});

it('ignores the phone’s own messages, which some clouds echo', async () => {
  connect('a', 'local');
  const states = [
    { type: 'request', direction: 1 },
    { type: 'request', cleaning: 'off' },
  ];
  for (const state of states) publishState({ emit: () => {} }, 'a', state);
  const onDeliver = vi.fn(async () => 'taken' as const);
  Object.assign(useConnectionStore.getState().getConnection('a')!.client!, { deliver: onDeliver });
  void pendingCommandsOf('a').submit(states[1]!, { deliver: async () => 'refused' });
  const receiveState = (state: object) =>
    emit('syncDeviceState', { deviceState: [{ deviceId: 'a', state }] });
  for (const state of states) receiveState(state);
  expect(stateOf('a')).toBeUndefined();
  await vi.advanceTimersByTimeAsync(1000);
  expect(onDeliver).toHaveBeenCalledOnce();

  // Each message is echoed only once, so this one comes from another phone.
  receiveState(states[0]!);
  expect(stateOf('a')).toEqual(states[0]);
});

it('stops retrying a command when another phone sends a different one', async () => {
  connect('a', 'local');
  const onDeliver = vi.fn(async () => 'refused' as const);
  Object.assign(useConnectionStore.getState().getConnection('a')!.client!, { deliver: onDeliver });
  void pendingCommandsOf('a').submit({ cleaning: 'off' }, { deliver: onDeliver });
  await vi.advanceTimersByTimeAsync(1500);
  emit('syncDeviceState', { deviceState: [{ deviceId: 'a', state: { type: 'request', cleaning: 'on' } }] });
  await vi.advanceTimersByTimeAsync(5000);
  expect(onDeliver).toHaveBeenCalledTimes(2);
  expect(stateOf('a')).toMatchObject({ cleaning: 'on' });
});
