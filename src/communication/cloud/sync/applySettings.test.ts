import type { UnknownAction } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { connectionActions } from '#/devices/connectionsSlice';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createColourLamp } from '#/devices/testing/records';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { connectDevice } from '../testing/connectDevice';
import { createPhoneStore, receiveFromOtherPhone, removedAt } from '../testing/createPhoneStore';
import { applyCloudSettings } from './applySettings';
import { savedAtOnce } from './syncedActions';

const kitchen: Room = { id: 'kitchen', name: 'Kitchen', icon: 'pan', type: 'room', devices: [] };
const attic: Room = { id: 'attic', name: 'Attic', icon: 'roof', type: 'room', devices: [] };
const lamp = createColourLamp('lamp', { name: 'Lamp', onboardingComplete: true });
const automation = { id: 'dusk', name: 'Dusk', isEnabled: true, triggers: [], actions: [], conditions: [] };

/** The actions that the app has dispatched during the test. */
let actions: UnknownAction[];
beforeEach(() => {
  ({ actions } = createPhoneStore({
    rooms: [kitchen, attic],
    devices: { lamp },
    automations: { dusk: automation },
  }));
});

describe('settings from another phone', () => {
  it('change nothing if only their order is different', () => {
    receiveFromOtherPhone({ rooms: [attic, kitchen], devices: [lamp], automations: [automation] });

    expect(actions).toEqual([]);
  });

  const newLists = {
    rooms: [{ ...kitchen, name: 'Bar' }],
    devices: [{ ...lamp, name: 'Bar lamp' }],
    automations: [],
    timers: [{ id: 3 }],
  };

  it('replace the lists that they contain', () => {
    receiveFromOtherPhone(newLists);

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
    receiveFromOtherPhone(newLists);

    expect(actions).not.toEqual([]);
    // `savedAtOnce` lists the actions that start an upload.
    expect(actions.filter(({ type }) => savedAtOnce.includes(type))).toEqual([]);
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
});

it('a device that another phone has removed is disconnected, and is sent nothing', () => {
  const client = connectDevice(lamp, 'local');
  const { updateDeviceState } = useDeviceStateStore.getState();
  updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } }); // the state that the app shows

  receiveFromOtherPhone({ devices: [] });

  expect(useConnectionStore.getState().getConnection('lamp')).toBeUndefined();
  expect(useDeviceStateStore.getState().deviceState).toEqual({});
  expect(client.release).toHaveBeenCalledOnce();
  expect(client.send).not.toHaveBeenCalled();
});

describe('a device whose setup on this phone isn’t complete', () => {
  const newLamp = createColourLamp('new-lamp', { aesKey: 'key-on-this-phone', onboardingComplete: false });
  const setUpElsewhere = { ...newLamp, aesKey: 'key-on-other-phone', onboardingComplete: true };
  beforeEach(() => void dispatch(deviceActions.addDevice(newLamp)));

  it('is not removed by another phone’s list that lacks it', () => {
    const renamedLamp = { ...lamp, name: 'New name' };
    receiveFromOtherPhone({ devices: [renamedLamp] });

    expect(getState().devices).toEqual({ lamp: renamedLamp, 'new-lamp': newLamp });
  });

  it('keeps its key while the setup is running', () => {
    dispatch(connectionActions.setOnboardingMode('running'));
    receiveFromOtherPhone({ devices: [lamp, setUpElsewhere] });

    expect(getState().devices['new-lamp']).toEqual(newLamp);
  });

  it('gets the other phone’s key if the setup here was given up', () => {
    dispatch(connectionActions.setOnboardingMode('idle')); // no setup is running
    receiveFromOtherPhone({ devices: [lamp, setUpElsewhere] });

    expect(getState().devices['new-lamp']).toEqual(setUpElsewhere);
  });
});

describe('after months offline, a routine that a lamp has yet to store', () => {
  const DAY = 86_400_000;
  const HUNDRED_DAYS_AGO = Date.now() - 100 * DAY;
  const strip = createColourLamp('strip', { onboardingComplete: true });

  beforeEach(() => {
    readFromCloud([lamp, strip], HUNDRED_DAYS_AGO);
    dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: [201] }));
  });

  it('is still sent to the lamp', () => {
    readFromCloud([lamp, strip]);

    expect(getState().devices.lamp?.routinesRequireUpdate).toEqual([201]);
  });

  it('does not bring the lamp back if another phone has removed it', () => {
    readFromCloud([strip]);

    expect(getState().devices).toEqual({ strip });
  });

  /** Simulates an answer of the cloud that contains these devices. They were all set up a hundred days ago. */
  function readFromCloud(devices: DeviceRecord[], requestedAt?: number): void {
    // A setup first removes the device's old record.
    const timesOfSetup = { ...removedAt(HUNDRED_DAYS_AGO), made: HUNDRED_DAYS_AGO };
    const times = Object.fromEntries(devices.map(({ localDeviceId }) => [localDeviceId, timesOfSetup]));
    applyCloudSettings({ devices, configuration: { times: { devices: times } } }, requestedAt);
  }
});
