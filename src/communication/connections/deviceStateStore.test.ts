import { beforeEach, describe, expect, it } from 'vitest';
import {
  getDeviceStateById,
  getDeviceStateByMessageKey,
  getDeviceStatesByIdList,
  useDeviceStateStore,
} from './deviceStateStore';

// The store contains the states of the devices that the app shows.

const { updateDeviceState, resetAllState } = useDeviceStateStore.getState();
const shownStates = () => useDeviceStateStore.getState().deviceState;

beforeEach(resetAllState);

describe('a report', () => {
  it('replaces whole values, and keeps those that it does not contain', () => {
    updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on', color: { red: 10, green: 20 } } });
    updateDeviceState({ localDeviceId: 'lamp', state: { color: { red: 90 } } });

    expect(shownStates()).toEqual({ lamp: { status: 'on', color: { red: 90 } } }); // without green
  });

  it('leaves the states of other devices unchanged', () => {
    updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'on' } });
    const { vacuum } = shownStates();
    updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });

    expect(shownStates().vacuum).toBe(vacuum); // the same object, so its screens aren't drawn again
  });

  // A screen that shows such a value would crash, because its `toString` isn't a function.
  it.each([
    ['temperature', { toString: 4000 }],
    ['active_scene', { toString: '105', valueOf: 105 }],
    ['brightness', { percentage: { toString: 1 } }], // inside another object
    ['color', [{ red: { toString: null } }]], // inside a list
  ])('can’t replace the %s by an object that can’t be shown as text', (messageKey, invalidValue) => {
    updateDeviceState({ localDeviceId: 'lamp', state: { [messageKey]: '40' } });
    updateDeviceState({ localDeviceId: 'lamp', state: { status: 'off', [messageKey]: invalidValue } });

    expect(shownStates()).toEqual({ lamp: { status: 'off', [messageKey]: '40' } });
  });
});

describe('the stored states', () => {
  beforeEach(() => {
    updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
    updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'off' } });
  });

  it('can be read for one device', () => {
    expect(getDeviceStateById('lamp')(useDeviceStateStore.getState())).toEqual({ status: 'on' });
  });

  it('can be read value by value', () => {
    const readStatus = getDeviceStateByMessageKey('lamp', 'status');
    expect(readStatus(useDeviceStateStore.getState())).toBe('on');
  });

  it('have no values for an unknown device', () => {
    const readStatus = getDeviceStateByMessageKey('', 'status');
    expect(readStatus(useDeviceStateStore.getState())).toBeUndefined();
  });

  it('can be read for several devices, without those that have none', () => {
    const readStates = getDeviceStatesByIdList(['vacuum', 'unknown-device']);
    expect(readStates(useDeviceStateStore.getState())).toEqual({ vacuum: { cleaning: 'off' } });
  });
});
