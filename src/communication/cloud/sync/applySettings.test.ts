import type { UnknownAction } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { appActions, appSlice } from '#/core/appSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionActions, connectionsSlice } from '#/devices/connectionsSlice';
import { deviceGroupsSlice } from '#/devices/deviceGroupsSlice';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { type Room, roomActions, roomsSlice } from '#/devices/roomsSlice';
import { automationActions, automationsSlice } from '#/devices/schedules/automationsSlice';
import { routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { wifiSlice } from '#/devices/wifiSlice';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { completeSettings, readSettingsPart } from '../document/settingsRecords';
import { connectDevice } from '../testing/connectDevice';
import { applyCloudSettings, applyReceivedSettings } from './applySettings';
import { settingsSyncActions, settingsSyncSlice } from './settingsSyncSlice';
import { savedAtOnce } from './syncedActions';

const kitchen: Room = { id: 'kitchen', name: 'Kitchen', icon: 'pan', type: 'room', devices: [] };
const attic: Room = { id: 'attic', name: 'Attic', icon: 'roof', type: 'room', devices: [] };
const lamp = createColourLamp('lamp', { name: 'Lamp', onboardingComplete: true });
const automation = { id: 'dusk', name: 'Dusk', isEnabled: true, triggers: [], actions: [], conditions: [] };

let actions: UnknownAction[];
beforeEach(() => {
  const home = [automationsSlice, deviceGroupsSlice, devicesSlice, roomsSlice, routinesSlice, timersSlice];
  const phone = [accountSlice, appSlice, connectionsSlice, musicSyncSlice, settingsSyncSlice, wifiSlice];
  createTestStore([...home, ...phone], (action) => actions.push(action));
  actions = [];
  dispatch(roomActions.setRooms([kitchen, attic]));
  dispatch(deviceActions.setDevices({ lamp }));
  dispatch(automationActions.setAutomations({ dusk: automation }));
  actions = [];
});

describe('settings from another phone', () => {
  it('change nothing if only the order is different', () => {
    receiveFromOtherPhone({
      rooms: [attic, kitchen],
      devices: [lamp],
      automations: [automation],
      configuration: {
        music: { isMusicSyncEnabled: true, microphoneSensitivity: 'high', broadcastPort: 65_501 },
      },
    });
    expect(actions).toEqual([]);
  });

  it('replace the lists that they contain', () => {
    receiveFromOtherPhone({
      rooms: [{ ...kitchen, name: 'Bar' }],
      devices: [{ ...lamp, name: 'Bar lamp' }],
      automations: [],
      timers: [{ id: 3 }],
    });
    expect(getState().rooms.list).toEqual([{ ...kitchen, name: 'Bar' }]);
    expect(getState().devices.lamp?.name).toBe('Bar lamp');
    expect(getState().automations).toEqual({});
    expect(getState().timers[3]).toMatchObject({ id: 3 });
  });

  it('leave other lists as they are', () => {
    receiveFromOtherPhone({ rooms: [] });
    expect(getState().rooms.list).toEqual([]);
    expect(getState().devices).toEqual({ lamp });
  });

  it('never start an upload, or two phones would echo each other for ever', () => {
    receiveFromOtherPhone({
      rooms: [],
      devices: [{ ...lamp, name: 'New' }],
      automations: [],
      timers: [{ id: 3 }],
    });
    expect(actions).not.toEqual([]);
    for (const { type } of actions) expect(savedAtOnce).not.toContain(type);
  });

  it('disconnect a device that another phone has removed, without sending anything to it', () => {
    const client = connectDevice(lamp, 'local');
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });

    receiveFromOtherPhone({ devices: [] });

    expect(useConnectionStore.getState().getConnection('lamp')).toBeUndefined();
    expect(useDeviceStateStore.getState().deviceState).toEqual({});
    expect(client.release).toHaveBeenCalledOnce();
    expect(client.send).not.toHaveBeenCalled();
  });

  it('drop entries without an id', () => {
    const lampInRoom = { localDeviceId: 'lamp', productId: lamp.productId };
    receiveFromOtherPhone({
      rooms: [{ name: 'no id' }, null, { ...kitchen, devices: [null, lampInRoom] }],
    });
    expect(getState().rooms.list).toEqual([{ ...kitchen, devices: [lampInRoom] }]);
  });

  it('may omit the devices of an empty room', () => {
    receiveFromOtherPhone({ rooms: [{ id: 'kitchen', name: 'Kitchen' }] });
    expect(getState().rooms.list).toMatchObject([{ id: 'kitchen', devices: [] }]);
  });

  it('keep fields that only newer apps know', () => {
    receiveFromOtherPhone({ rooms: [{ ...kitchen, view: 'garden' }] });
    expect(getState().rooms.list).toEqual([{ ...kitchen, view: 'garden' }]);
  });

  it('switch music sync off and reset its sensitivity if they mention neither', () => {
    dispatch(musicSyncActions.updateAudioStreamSensitity('low'));
    receiveFromOtherPhone({ configuration: { music: { broadcastPort: 65_000 } } });
    expect(getState().musicSync).toMatchObject({
      isEnabled: false,
      audioStream: { sensitivity: 'high' },
      network: { broadcastPort: 65_000 },
    });
  });

  it('open music sync’s new port', () => {
    receiveFromOtherPhone({ configuration: { music: { broadcastPort: 65_000 } } });
    expect(actions.at(-1)).toMatchObject({ type: 'signal/audioStreamConfig', payload: { port: 65_000 } });
  });
});

describe('a device whose setup on this phone isn’t complete', () => {
  const newLamp = createColourLamp('new-lamp', { aesKey: 'key-on-this-phone', onboardingComplete: false });
  const setUpElsewhere = { ...newLamp, aesKey: 'key-on-other-phone', onboardingComplete: true };
  beforeEach(() => void dispatch(deviceActions.addDevice(newLamp)));

  it('stays if another phone doesn’t know it', () => {
    receiveFromOtherPhone({ devices: [{ ...lamp, name: 'New name' }] });
    expect(getState().devices).toEqual({ lamp: { ...lamp, name: 'New name' }, 'new-lamp': newLamp });
  });

  it('keeps its key while the setup is running', () => {
    dispatch(connectionActions.setOnboardingMode('running'));
    receiveFromOtherPhone({ devices: [lamp, setUpElsewhere] });
    expect(getState().devices['new-lamp']).toEqual(newLamp);
  });

  it('is replaced if another phone has set it up after the setup here was given up', () => {
    dispatch(connectionActions.setOnboardingMode('idle'));
    receiveFromOtherPhone({ devices: [lamp, setUpElsewhere] });
    expect(getState().devices['new-lamp']).toEqual(setUpElsewhere);
  });
});

describe('records that this app can’t read', () => {
  const futureHall = { id: 'hall', name: 'Hall', devices: 'none yet' };
  const oddRooms = [{ id: { toString: 1 }, name: 'odd' }, { id: '__proto__' }];
  beforeEach(() => receiveFromOtherPhone({ rooms: [kitchen, futureHall, ...oddRooms] }));

  it('are uploaded unchanged together with the others', () => {
    expect(roomsInUpload()).toEqual([kitchen, futureHall, ...oddRooms]);
  });

  it('are uploaded until a readable version is in the store', () => {
    const readable = readSettingsPart('', { rooms: [kitchen, { ...attic, id: 'hall' }] });
    expect(roomsInUpload()).toEqual([kitchen, futureHall, ...oddRooms]);
    applyReceivedSettings(readable);
    expect(roomsInUpload()).toEqual([kitchen, { ...attic, id: 'hall' }]);
  });
});

describe('the voice assistant and the Wi-Fi', () => {
  const configuration = { isAlexaLinked: true, ssid: 'Home' };

  it('are not accepted from another phone', () => {
    receiveFromOtherPhone({ configuration });
    expect(getState()).toMatchObject({ app: { isAlexaLinked: false }, wifi: { ssid: '' } });
  });

  it('are accepted from the cloud', () => {
    applyCloudSettings({ configuration });
    expect(getState()).toMatchObject({ app: { isAlexaLinked: true }, wifi: { ssid: 'Home' } });
  });

  it('stay as they are if the cloud doesn’t mention them', () => {
    applyCloudSettings({ configuration });
    applyCloudSettings({ configuration: {} });
    expect(getState()).toMatchObject({ app: { isAlexaLinked: true }, wifi: { ssid: 'Home' } });
  });
});

it('unlinks the voice assistant if it is no longer linked in the cloud', () => {
  applyCloudSettings({ configuration: { isAlexaLinked: true } });
  applyCloudSettings({ configuration: { isAlexaLinked: false } });
  expect(getState().app.isAlexaLinked).toBe(false);
});

it('keeps the name of the Wi-Fi if it is empty in the cloud', () => {
  applyCloudSettings({ configuration: { ssid: 'Home' } });
  applyCloudSettings({ configuration: { ssid: '' } });
  expect(getState().wifi.ssid).toBe('Home');
});

it('forgets the previous user’s voice assistant at the first read after a login', () => {
  dispatch(appActions.setIsAlexaLinkedWithoutSync(true));
  applyCloudSettings({ configuration: {} });
  expect(getState().app.isAlexaLinked).toBe(false);
});

describe('after months offline, a routine that a lamp still has to store', () => {
  const HUNDRED_DAYS_AGO = Date.now() - 100 * 86_400_000;
  const strip = createColourLamp('strip', { onboardingComplete: true });
  // A setup begins with the removal of the device's old record.
  const setUpTimes = { made: HUNDRED_DAYS_AGO, removed: { 0: HUNDRED_DAYS_AGO } };
  beforeEach(() => {
    const times = { devices: { lamp: setUpTimes, strip: setUpTimes } };
    applyCloudSettings({ devices: [lamp, strip], configuration: { times } }, HUNDRED_DAYS_AGO);
    dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: [201] }));
    const queued = { kind: 'changed' as const, parts: { 'routinesRequireUpdate/201': '' } };
    dispatch(settingsSyncActions.noteOwnChanges({ devices: { lamp: queued } }));
  });

  it('is still sent', () => {
    const times = { devices: { lamp: setUpTimes, strip: setUpTimes } };
    applyCloudSettings({ devices: [lamp, strip], configuration: { times } });
    expect(getState().devices.lamp?.routinesRequireUpdate).toEqual([201]);
  });

  it('does not bring the lamp back if another phone has removed it', () => {
    const times = { devices: { strip: setUpTimes } };
    applyCloudSettings({ devices: [strip], configuration: { times } });
    expect(getState().devices).toEqual({ strip });
  });
});

function receiveFromOtherPhone(settings: object) {
  applyReceivedSettings(readSettingsPart('', settings));
}

/** Returns the rooms as the next upload contains them. */
function roomsInUpload() {
  return completeSettings('', { rooms: getState().rooms.list }).rooms;
}
