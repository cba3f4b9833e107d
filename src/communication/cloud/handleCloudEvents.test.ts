import type { UnknownAction } from '@reduxjs/toolkit';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/records';
import { handleFirmwareReports } from '../clients/firmwareReports';
import { connectOverRest } from '../clients/testing/connectOverRequests';
import { applyClientEvent } from '../connections/applyClientEvent';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import type { DeviceState } from '../messages/deviceState';
import { cloudHealthCheck } from './api/cloudHealthCheck';
import { handleCloudEvents } from './handleCloudEvents';
import { settingsSyncSlice } from './sync/settingsSyncSlice';
import { channelOpenSignal } from './sync/syncSignals';
import { connectDevice } from './testing/connectDevice';

vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} }));
vi.mock('#/platform/network', async (original) => ({
  ...(await original<object>()),
  getNetworkState: async () => ({ isConnected: true }),
}));

/** The live channel to the cloud. */
const handlers = new Map<string, (payload: unknown) => void>();
const channel = {
  on: (event: string, handler: (payload: unknown) => void) => handlers.set(event, handler),
  off: (event: string) => handlers.delete(event),
  /** Simulates an event from the cloud. */
  receive: (event: string, payload?: unknown) => handlers.get(event)?.(payload),
};
/** Starts a search for one device in the home network. */
const searchHome = vi.fn();
let actions: UnknownAction[];
let stopListening: () => void;
beforeEach(() => {
  vi.useFakeTimers();
  searchHome.mockClear();
  actions = [];
  createTestStore([accountSlice, devicesSlice, settingsSyncSlice], (action) => actions.push(action));
  dispatch(accountActions.setAccountToken('account-token'));
  stopListening = handleCloudEvents(channel, searchHome);
});
afterEach(() => {
  stopListening();
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
  vi.useRealTimers();
});

const stateOf = (localDeviceId: string) => useDeviceStateStore.getState().deviceState[localDeviceId];
const setKnownState = (localDeviceId: string, state: DeviceState) =>
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state });

describe('the live channel', () => {
  it('is reported as open even if it opened before the app was listening', () => {
    stopListening();
    actions = [];

    stopListening = handleCloudEvents({ ...channel, connected: true }, searchHome);

    expect(actions).toEqual([channelOpenSignal()]);
  });

  it('makes the app probe the cloud if it can’t be opened', async () => {
    const probe = vi.spyOn(cloudHealthCheck, 'startUnlessRunning').mockReturnValue();

    channel.receive('connect_error', new Error('websocket error'));

    await vi.waitFor(() => expect(probe).toHaveBeenCalled());
  });
});

describe('a report about a device that is connected at home', () => {
  const callsToDevices = () => actions.filter(repeatBroadcastSignal.match);
  let lamp: ReturnType<typeof connectDevice>;
  beforeEach(() => {
    lamp = connectDevice(createColourLamp('lamp'), 'local');
  });

  // Over a working link at home, the device would have reported the same. So the link may be broken.
  it.each([
    ['the first report says "online"', { known: {}, reported: { connected: true } }],
    ['the first report says "offline"', { known: {}, reported: { connected: false } }],
    ['the device has gone offline', { known: { connected: true }, reported: { connected: false } }],
    ['something else has changed', { known: { connected: true }, reported: { brightness: 1 } }],
  ])('makes the app ping the device and call all devices if %s', (_, { known, reported }) => {
    setKnownState('lamp', known);

    channel.receive('deviceState', { deviceId: 'lamp', state: reported });

    expect(lamp.ping).toHaveBeenCalledOnce();
    expect(callsToDevices()).toHaveLength(1);
  });

  it('leads to no ping and no calls if the device is still online', () => {
    setKnownState('lamp', { connected: true });

    channel.receive('deviceState', { deviceId: 'lamp', state: { connected: true } });

    expect(lamp.ping).not.toHaveBeenCalled();
    expect(callsToDevices()).toEqual([]);
  });

  it('is added to what the app knows about the device', () => {
    setKnownState('lamp', { connected: true });

    channel.receive('deviceState', { deviceId: 'lamp', state: { brightness: 1 } });

    expect(stateOf('lamp')).toEqual({ connected: true, brightness: 1 });
  });
});

describe('the app searches the home network for a device', () => {
  const REASON_FOR_LOG = 'handleConnected';

  it('each time the cloud reports that it is online', () => {
    channel.receive('deviceState', { deviceId: 'lamp', state: { connected: true } });
    expect(searchHome).toHaveBeenCalledExactlyOnceWith('lamp', REASON_FOR_LOG);

    channel.receive('deviceState', { deviceId: 'lamp', state: { connected: true } });
    expect(searchHome).toHaveBeenCalledTimes(2);
  });

  it.each([{ connected: false }, { brightness: 1 }])('but not after the report %j', (state) => {
    channel.receive('deviceState', { deviceId: 'lamp', state });

    expect(searchHome).not.toHaveBeenCalled();
  });
});

// The cloud passes each command on to the user's other phones. Some clouds also send it back to the phone that it comes
// from. The commands don't say which phone that is.
describe('a command that the cloud passes on', () => {
  const start = { type: 'request', cleaning: 'on' };
  const stop = { type: 'request', cleaning: 'off' };

  /** This phone's link to a vacuum at home. `published` lists what the phone sends to the other phones. */
  let vacuum: ReturnType<typeof connectOverRest>;
  beforeEach(() => {
    const record = createVacuum('vacuum', { accessToken: 'the-token' });
    const answers = { sendCommandToDedicatedEndpoint: {}, getDeviceStateLocal: { cleaning: 'on' } };
    vacuum = connectOverRest(record, answers, { pendingCommandsOf, storeDispatcher: applyClientEvent });
    dispatch(accountActions.setAccountToken('account-token')); // again, because `connectOverRest` creates a new store
    dispatch(deviceActions.addDevice(record));
    const { setConnection } = useConnectionStore.getState();
    setConnection({ localDeviceId: 'vacuum', type: 'local', status: 'connected', client: vacuum.client });
  });

  it('is ignored if it comes from this phone, because the user may have sent a newer one', async () => {
    await vacuum.client.send(start);
    await vacuum.client.send(stop);
    await vi.advanceTimersByTimeAsync(1_000); // the cloud is slow

    channel.receive('syncDeviceState', vacuum.published[0]); // "start"

    expect(stateOf('vacuum')).toMatchObject(stop);
  });

  it('is shown if it comes from another phone, even if this phone has sent the same one before', async () => {
    await vacuum.client.send(start);
    channel.receive('syncDeviceState', vacuum.published[0]); // comes back to this phone
    await vacuum.client.send(stop);

    channel.receive('syncDeviceState', vacuum.published[0]); // the other phone's command

    expect(stateOf('vacuum')).toMatchObject(start);
  });

  // The app repeats a refused "stop" every second.
  it('ends the attempts to stop a vacuum if another phone has started it', async () => {
    const { sendCommandToDedicatedEndpoint } = vacuum.device;
    sendCommandToDedicatedEndpoint.mockResolvedValue({ type: 'error' });
    await vacuum.client.send(stop);
    await vi.advanceTimersByTimeAsync(1_000);
    expect(sendCommandToDedicatedEndpoint.mock.calls).toMatchObject([
      [{ message: stop }],
      [{ message: stop }],
    ]);

    channel.receive('syncDeviceState', { deviceState: [{ deviceId: 'vacuum', state: start }] });
    await vi.advanceTimersByTimeAsync(5_000);

    expect(sendCommandToDedicatedEndpoint).toHaveBeenCalledTimes(2);
    expect(stateOf('vacuum')).toMatchObject(start);
  });

  it('does not end the attempts to stop a vacuum if it is an earlier "start" from this phone', async () => {
    const { sendCommandToDedicatedEndpoint } = vacuum.device;
    await vacuum.client.send(start);
    sendCommandToDedicatedEndpoint.mockResolvedValue({ type: 'error' });
    await vacuum.client.send(stop);

    channel.receive('syncDeviceState', vacuum.published[0]); // "start"
    await vi.advanceTimersByTimeAsync(1_000);

    expect(sendCommandToDedicatedEndpoint.mock.calls).toMatchObject([
      [{ message: start }],
      [{ message: stop }],
      [{ message: stop }],
    ]);
  });
});

it('cleaning reports are accepted only from vacuums that are connected through the cloud', () => {
  connectDevice(createVacuum('vacuum-away'), 'cloud');
  connectDevice(createVacuum('vacuum-at-home'), 'local');
  connectDevice(createColourLamp('lamp-away'), 'cloud');

  for (const deviceId of ['vacuum-away', 'vacuum-at-home', 'lamp-away', 'unknown-device'])
    channel.receive('syncCleaningDeviceState', { deviceId, state: { battery: 5 } });

  expect(useDeviceStateStore.getState().deviceState).toEqual({ 'vacuum-away': { battery: 5 } });
});

// Air purifiers often send several reports in a row, which the app combines.
it('the reports of an air purifier are shown after a pause of two seconds', () => {
  dispatch(deviceActions.addDevice(createAirPurifier('purifier')));
  channel.receive('syncAirPuvraState', { localDeviceId: 'purifier', p_level: 3 });
  expect(stateOf('purifier')).toBeUndefined();

  vi.advanceTimersByTime(2000);
  expect(stateOf('purifier')).toEqual({ p_level: 3 });
});

describe('the firmware version that the cloud reports for a device', () => {
  const reportFirmware = vi.fn();
  beforeEach(() => {
    reportFirmware.mockClear();
    handleFirmwareReports(reportFirmware);
  });

  function addLamp(update: Partial<DeviceRecord>): DeviceRecord {
    const lamp = createColourLamp('lamp', update);
    dispatch(deviceActions.addDevice(lamp));
    return lamp;
  }

  it('is passed on to the firmware service if it is being installed', () => {
    const lamp = addLamp({ updateState: 'INSTALLING', firmwareUpdateTargetVersion: 'V1.2' });

    channel.receive('syncFirmwareVersion', { localDeviceId: 'lamp', fwversion: 'v1.2', mcu: '7' });

    expect(reportFirmware).toHaveBeenCalledOnce();
    expect(reportFirmware.mock.calls[0]![0]).toMatchObject({
      device: lamp,
      data: { fwVersion: 'v1.2', mcu: '7' },
    });
  });

  it.each<[string, Partial<DeviceRecord>]>([
    [
      'another version is being installed',
      { updateState: 'INSTALLING', firmwareUpdateTargetVersion: 'V1.3' },
    ],
    ['no version is being installed', { updateState: 'INSTALLED', firmwareUpdateTargetVersion: 'V1.2' }],
  ])('is ignored if %s', (_, update) => {
    addLamp(update);

    channel.receive('syncFirmwareVersion', { localDeviceId: 'lamp', fwversion: 'v1.2' });

    expect(reportFirmware).not.toHaveBeenCalled();
  });
});

it('invalid events are ignored', () => {
  channel.receive('deviceState', { deviceId: 'lamp' });
  channel.receive('syncDeviceState', null);

  expect(useDeviceStateStore.getState().deviceState).toEqual({});
});

it('events are ignored while nobody is logged in', () => {
  dispatch(accountActions.logout());

  channel.receive('syncDeviceState', { deviceState: [{ deviceId: 'lamp', state: { status: 'on' } }] });

  expect(useDeviceStateStore.getState().deviceState).toEqual({});
});
