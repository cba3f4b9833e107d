import { beforeEach, describe, expect, it } from 'vitest';
import { getDeviceStateByMessageKey, getDeviceStatesByIdList, useDeviceStateStore } from './deviceStateStore';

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

it('a value of an unknown device is undefined', () => {
  const readStatus = getDeviceStateByMessageKey('unknown-device', 'status');
  expect(readStatus(useDeviceStateStore.getState())).toBeUndefined();
});

it('the states of several devices contain only those that have reported one', () => {
  updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
  updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'off' } });

  const readStates = getDeviceStatesByIdList(['vacuum', 'unknown-device']);
  expect(readStates(useDeviceStateStore.getState())).toStrictEqual({ vacuum: { cleaning: 'off' } });
});
