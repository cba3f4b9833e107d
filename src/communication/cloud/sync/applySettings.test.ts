import type { UnknownAction } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { appActions, appSlice } from '#/core/appSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionActions, connectionsSlice } from '#/devices/connectionsSlice';
import { deviceGroupsSlice } from '#/devices/deviceGroupsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { type Room, roomActions, roomsSlice } from '#/devices/roomsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import type { DeviceClient } from '../../clients/deviceClient';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { completeSettings, readSettingsPart } from '../document/settingsRecords';
import { applyCloudSettings, applyReceivedSettings } from './applySettings';
import { settingsSyncActions, settingsSyncSlice } from './settingsSyncSlice';
import { savedAtOnce } from './syncedActions';

const room = (id: string, name = id): Room => ({ id, name, icon: 'i', type: 'room', devices: [] });
const lamp = { localDeviceId: 'a', productId: 'p', onboardingComplete: true, name: 'Lamp' };
const automation = { id: 'x', name: 'x', isEnabled: true, triggers: [], actions: [], conditions: [] };

let actions: UnknownAction[] = [];
beforeEach(() => {
  createTestStore(
    [
      accountSlice,
      appSlice,
      automationsSlice,
      connectionsSlice,
      deviceGroupsSlice,
      devicesSlice,
      musicSyncSlice,
      roomsSlice,
      routinesSlice,
      settingsSyncSlice,
      timersSlice,
      wifiSlice,
    ],
    (action) => actions.push(action),
  );
  dispatch(roomActions.setRooms([room('1'), room('2')]));
  dispatch(deviceActions.setDevices({ a: lamp }));
  dispatch(automationsSlice.actions.setAutomations({ x: automation }));
  actions = [];
});

/** Applies settings as if another phone had sent them over the channel. */
const receive = (settings: object) => applyReceivedSettings(readSettingsPart('', settings));

describe('settings from another phone', () => {
  it('change nothing if only the order is different', () => {
    receive({
      rooms: [{ ...room('2'), devices: [] }, room('1')],
      devices: [{ ...lamp }],
      automations: [{ ...automation }],
      configuration: {
        music: { isMusicSyncEnabled: true, microphoneSensitivity: 'high', broadcastPort: 65_501 },
      },
    });
    expect(actions).toEqual([]);
  });

  it('replace the lists that they contain, even with an empty one, and never start an upload', () => {
    receive({ rooms: [] });
    expect(getState().rooms.list).toEqual([]);
    expect(getState().devices).toEqual({ a: lamp });
    receive({
      rooms: [room('1', 'Attic')],
      devices: [{ ...lamp, name: 'New' }],
      automations: [],
      timers: [{ id: 3 }],
    });
    expect(getState().rooms.list).toEqual([room('1', 'Attic')]);
    expect(getState()).toMatchObject({ devices: { a: { name: 'New' } }, timers: { 3: { id: 3 } } });
    expect(getState().automations).toEqual({});
    expect(actions.map(({ type }) => type).filter((type) => savedAtOnce.includes(type))).toEqual([]);
  });

  it('remove the connection and the state of a device that another phone has removed', () => {
    const client = { device: lamp, release: vi.fn(), send: vi.fn(), disconnect: vi.fn() };
    const { setConnection, getConnection } = useConnectionStore.getState();
    setConnection({
      localDeviceId: 'a',
      type: 'local',
      status: 'connected',
      client: client as Partial<DeviceClient> as DeviceClient,
    });
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'a', state: { status: 'on' } });
    receive({ devices: [] });
    expect(getConnection('a')).toBeUndefined();
    expect(useDeviceStateStore.getState().deviceState).toEqual({});
    expect(client.release).toHaveBeenCalledOnce();
    expect(client.send).not.toHaveBeenCalled();
  });

  it('do not change a device that is being set up, until another phone has set it up', () => {
    const onItsWay = { localDeviceId: 'b', productId: 'p', aesKey: 'mine', onboardingComplete: false };
    dispatch(deviceActions.addDevice(onItsWay));
    receive({ devices: [{ ...lamp, name: 'New' }] });
    expect(getState().devices).toMatchObject({ a: { name: 'New' }, b: onItsWay });
    const setUpElsewhere = { ...onItsWay, aesKey: 'theirs', onboardingComplete: true };
    dispatch(connectionActions.setOnboardingMode('running'));
    receive({ devices: [lamp, setUpElsewhere] });
    expect(getState().devices.b).toEqual(onItsWay);
    dispatch(connectionActions.setOnboardingMode('idle'));
    receive({ devices: [lamp, setUpElsewhere] });
    expect(getState().devices.b).toEqual(setUpElsewhere);
  });

  it('drop records without an id, and keep fields that only newer apps know', () => {
    const known = { localDeviceId: 'a', productId: 'p' };
    receive({
      rooms: [{ name: 'no id' }, null, { id: '1', view: 'garden' }, { id: '2', devices: [null, known] }],
    });
    expect(getState().rooms.list).toMatchObject([
      { id: '1', view: 'garden', devices: [] },
      { id: '2', devices: [known] },
    ]);
  });

  it('keep records that the app can’t read in all uploads, until a readable version is in the store', () => {
    const odd = [{ id: { toString: 1 }, name: 'odd' }, { id: '__proto__' }];
    const later = { id: '3', name: 'Hall', devices: 'none yet' };
    receive({ rooms: [room('1'), later, ...odd] });
    const upload = () => completeSettings('', { rooms: getState().rooms.list }).rooms;
    expect(upload()).toEqual([room('1'), later, ...odd]);
    const readable = readSettingsPart('', { rooms: [room('1'), room('3')] });
    expect(upload()).toEqual([room('1'), later, ...odd]);
    applyReceivedSettings(readable);
    expect(upload()).toEqual([room('1'), room('3')]);
  });

  it('switch music sync off unless they enable it, and reopen its socket', () => {
    dispatch(musicSyncActions.updateAudioStreamSensitity('low'));
    actions = [];
    receive({ configuration: { music: { broadcastPort: 65_000 } } });
    expect(getState().musicSync).toMatchObject({
      isEnabled: false,
      audioStream: { sensitivity: 'high' },
      network: { broadcastPort: 65_000 },
    });
    expect(actions.at(-1)).toMatchObject({ type: 'signal/audioStreamConfig', payload: { port: 65_000 } });
  });
});

it('takes the voice assistant and the Wi-Fi only from the cloud’s own document', () => {
  const configuration = { isAlexaLinked: true, ssid: 'Home' };
  receive({ configuration });
  expect(getState()).toMatchObject({ app: { isAlexaLinked: false }, wifi: { ssid: '' } });
  applyCloudSettings({ configuration });
  expect(getState()).toMatchObject({ app: { isAlexaLinked: true }, wifi: { ssid: 'Home' } });
  applyCloudSettings({ configuration: { isAlexaLinked: false, ssid: '' } });
  expect(getState()).toMatchObject({ app: { isAlexaLinked: false }, wifi: { ssid: 'Home' } });
});

it('a voice assistant that the previous user has linked is forgotten at the first read after a login', () => {
  dispatch(appActions.setIsAlexaLinkedWithoutSync(true));
  applyCloudSettings({ configuration: {} });
  expect(getState().app.isAlexaLinked).toBe(false);
  dispatch(appActions.setIsAlexaLinkedWithoutSync(true));
  applyCloudSettings({ configuration: {} });
  expect(getState().app.isAlexaLinked).toBe(true);
});

it('keeps the routines still to be sent to a device after months offline, unless the device was removed', () => {
  const setUpAt = Date.now() - 100 * 86_400_000;
  const settings = (...ids: string[]) => ({
    devices: ids.map((localDeviceId) => ({ ...lamp, localDeviceId })),
    // A setup begins with the removal of the device's old record.
    configuration: {
      times: {
        devices: Object.fromEntries(ids.map((id) => [id, { made: setUpAt, removed: { 0: setUpAt } }])),
      },
    },
  });
  applyCloudSettings(settings('a', 'b'), setUpAt);
  for (const localDeviceId of ['a', 'b']) {
    dispatch(deviceActions.updateDevice({ localDeviceId, routinesRequireUpdate: [201] }));
    const queued = { kind: 'changed' as const, parts: { 'routinesRequireUpdate/201': '' } };
    dispatch(settingsSyncActions.noteOwnChanges({ devices: { [localDeviceId]: queued } }));
  }
  applyCloudSettings(settings('a'));
  expect(getState().devices).toEqual({ a: expect.objectContaining({ routinesRequireUpdate: [201] }) });
});

it('accepts more removed records than a function can take arguments', () => {
  const removed = Array.from({ length: 150_000 }, (_, time) => [`gone${time}`, { removed: { 0: time } }]);
  const received = { name: 'rooms' as const, times: Object.fromEntries(removed), unsaved: {} };
  const { latest } = settingsSyncSlice.reducer(undefined, settingsSyncActions.noteReceived(received));
  expect(latest).toBe(149_999);
});
