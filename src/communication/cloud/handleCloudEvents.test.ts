import type { UnknownAction } from '@reduxjs/toolkit';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { handleFirmwareReports } from '../clients/firmwareReports';
import { publishState } from '../clients/publishState';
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

const channel = createFakeChannel();
const searchHome = vi.fn();
let actions: UnknownAction[];
let stop: () => void;
beforeEach(() => {
  vi.useFakeTimers();
  searchHome.mockClear();
  actions = [];
  createTestStore([accountSlice, devicesSlice, settingsSyncSlice], (action) => actions.push(action));
  dispatch(accountActions.setAccountToken('account-token'));
  stop = handleCloudEvents(channel, searchHome);
});
afterEach(() => {
  stop();
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
  vi.useRealTimers();
});

describe('the live channel', () => {
  it('is reported as open even if it opened before the app was listening', () => {
    stop();
    actions = [];
    stop = handleCloudEvents({ ...channel, connected: true }, searchHome);
    expect(actions).toEqual([channelOpenSignal()]);
  });

  it('makes the app probe the cloud if it can’t be opened', async () => {
    const probe = vi.spyOn(cloudHealthCheck, 'startUnlessRunning').mockReturnValue();
    channel.receive('connect_error', new Error('websocket error'));
    await vi.waitFor(() => expect(probe).toHaveBeenCalled());
  });
});

describe('a report about a device’s connection to the cloud', () => {
  it.each([
    ['is new and online', { known: undefined, reported: { connected: true } }],
    ['is new and offline', { known: undefined, reported: { connected: false } }],
    ['has gone offline', { known: true, reported: { connected: false } }],
    ['reports something else', { known: true, reported: { brightness: 1 } }],
  ])('makes the app check its link at home if the device %s', (_, { known, reported }) => {
    const lamp = connectDevice(createColourLamp('lamp'), 'local');
    if (known !== undefined) setKnownState('lamp', { connected: known });

    channel.receive('deviceState', { deviceId: 'lamp', state: reported });

    expect(lamp.ping).toHaveBeenCalledOnce();
    expect(actions.filter(repeatBroadcastSignal.match)).toHaveLength(1);
  });

  it('does not make the app check its link at home if the device is still online', () => {
    const lamp = connectDevice(createColourLamp('lamp'), 'local');
    setKnownState('lamp', { connected: true });

    channel.receive('deviceState', { deviceId: 'lamp', state: { connected: true } });

    expect(lamp.ping).not.toHaveBeenCalled();
    expect(actions.filter(repeatBroadcastSignal.match)).toEqual([]);
  });

  it('makes the app search the home for the device whenever it is online', () => {
    channel.receive('deviceState', { deviceId: 'lamp', state: { connected: false } });
    channel.receive('deviceState', { deviceId: 'lamp', state: { brightness: 1 } });
    expect(searchHome).not.toHaveBeenCalled();

    channel.receive('deviceState', { deviceId: 'lamp', state: { connected: true } });
    expect(searchHome).toHaveBeenCalledExactlyOnceWith('lamp', 'handleConnected');

    channel.receive('deviceState', { deviceId: 'lamp', state: { connected: true } });
    expect(searchHome).toHaveBeenCalledTimes(2);
  });

  it('is added to what the app knows about the device', () => {
    setKnownState('lamp', { connected: true });
    channel.receive('deviceState', { deviceId: 'lamp', state: { brightness: 1 } });
    expect(stateOf('lamp')).toEqual({ connected: true, brightness: 1 });
  });
});

it('accepts cleaning reports only from vacuums that are connected through the cloud', () => {
  connectDevice(createVacuum('vacuum-away'), 'cloud');
  connectDevice(createVacuum('vacuum-at-home'), 'local');
  connectDevice(createColourLamp('lamp-away'), 'cloud');

  for (const deviceId of ['vacuum-away', 'vacuum-at-home', 'lamp-away', 'unknown-device'])
    channel.receive('syncCleaningDeviceState', { deviceId, state: { battery: 5 } });

  expect(useDeviceStateStore.getState().deviceState).toEqual({ 'vacuum-away': { battery: 5 } });
});

it('shows the reports of an air purifier after a pause', () => {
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

  it('ends the update to this version', () => {
    const lamp = addUpdatingLamp({ updateState: 'INSTALLING', firmwareUpdateTargetVersion: 'V1.2' });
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
    addUpdatingLamp(update);
    channel.receive('syncFirmwareVersion', { localDeviceId: 'lamp', fwversion: 'v1.2' });
    expect(reportFirmware).not.toHaveBeenCalled();
  });
});

it('ignores invalid events', () => {
  channel.receive('deviceState', { deviceId: 'lamp' });
  channel.receive('syncDeviceState', null);
  expect(useDeviceStateStore.getState().deviceState).toEqual({});
});

it('ignores events while nobody is logged in', () => {
  dispatch(accountActions.logout());
  receiveFromOtherPhone('lamp', { status: 'on' });
  expect(useDeviceStateStore.getState().deviceState).toEqual({});
});

describe('a command from another phone', () => {
  it('ends this phone’s retries of an earlier command', async () => {
    const vacuum = connectDevice(createVacuum('vacuum'), 'local');
    vacuum.deliver.mockResolvedValue('refused');
    void pendingCommandsOf('vacuum').submit({ cleaning: 'off' }, vacuum);
    await vi.advanceTimersByTimeAsync(1500);
    expect(vacuum.deliver).toHaveBeenCalledTimes(2);

    receiveFromOtherPhone('vacuum', { type: 'request', cleaning: 'on' });
    await vi.advanceTimersByTimeAsync(5000);

    expect(vacuum.deliver).toHaveBeenCalledTimes(2);
    expect(stateOf('vacuum')).toMatchObject({ cleaning: 'on' });
  });
});

// Some clouds send each message back to its sender as well.
describe('this phone’s own message', () => {
  const drive = { type: 'request', direction: 1 };
  beforeEach(() => publishState({ emit: () => {} }, 'vacuum', drive));

  it('is ignored when the cloud sends it back', () => {
    receiveFromOtherPhone('vacuum', drive);
    expect(stateOf('vacuum')).toBeUndefined();
  });

  it('does not end the retries of a later command when the cloud sends it back', async () => {
    const vacuum = connectDevice(createVacuum('vacuum'), 'local');
    vacuum.deliver.mockResolvedValueOnce('refused');
    void pendingCommandsOf('vacuum').submit({ cleaning: 'off' }, vacuum);

    receiveFromOtherPhone('vacuum', drive);
    await vi.advanceTimersByTimeAsync(1000);

    expect(vacuum.deliver).toHaveBeenCalledTimes(2);
  });

  it('is accepted when it arrives again, because then another phone has sent the same', () => {
    receiveFromOtherPhone('vacuum', drive);
    receiveFromOtherPhone('vacuum', drive);
    expect(stateOf('vacuum')).toEqual(drive);
  });
});

function addUpdatingLamp(update: Partial<DeviceRecord>) {
  const lamp = createColourLamp('lamp', update);
  dispatch(deviceActions.addDevice(lamp));
  return lamp;
}

function receiveFromOtherPhone(deviceId: string, state: DeviceState) {
  channel.receive('syncDeviceState', { deviceState: [{ deviceId, state }] });
}

function setKnownState(localDeviceId: string, state: DeviceState) {
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state });
}

function stateOf(localDeviceId: string) {
  return useDeviceStateStore.getState().deviceState[localDeviceId];
}

/** Creates a live channel without a network. The test acts as the cloud. */
function createFakeChannel() {
  const handlers = new Map<string, (payload: unknown) => void>();
  return {
    on: (event: string, handler: (payload: unknown) => void) => void handlers.set(event, handler),
    off: (event: string) => void handlers.delete(event),
    /** Simulates an event from the cloud. */
    receive: (event: string, payload?: unknown) => handlers.get(event)?.(payload),
  };
}
