import { beforeEach, describe, expect, it } from 'vitest';
import {
  getDeviceStateById,
  getDeviceStateByMessageKey,
  getDeviceStatesByIdList,
  useDeviceStateStore,
} from './deviceStateStore';

const { updateDeviceState, resetAllState } = useDeviceStateStore.getState();
const shownStates = () => useDeviceStateStore.getState().deviceState;

beforeEach(resetAllState);

describe('a report', () => {
  it('replaces whole values, and keeps those that it does not contain', () => {
    updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on', color: { red: 10, green: 20 } } });
    updateDeviceState({ localDeviceId: 'lamp', state: { color: { red: 90 } } });

    expect(shownStates()).toEqual({ lamp: { status: 'on', color: { red: 90 } } });
  });

  it('leaves the states of other devices unchanged', () => {
    updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'on' } });
    const { vacuum } = shownStates();
    updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });

    expect(shownStates().vacuum).toBe(vacuum);
  });

  it.each([
    ['brightness', { percentage: { toString: 1 } }],
    ['temperature', { toString: 4000 }],
    ['color', [{ red: { toString: null } }]],
    ['active_scene', { toString: '105', valueOf: 105 }],
  ])('can’t replace the %s by a value that can’t be rendered', (messageKey, invalidValue) => {
    updateDeviceState({ localDeviceId: 'lamp', state: { [messageKey]: '40' } });
    updateDeviceState({ localDeviceId: 'lamp', state: { status: 'off', [messageKey]: invalidValue } });

    expect(shownStates()).toEqual({ lamp: { status: 'off', [messageKey]: '40' } });
  });
});

it('finds the state of a device, one of its values, or the states of several devices', () => {
  updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
  updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'off' } });
  const store = useDeviceStateStore.getState();

  expect(getDeviceStateById('lamp')(store)).toEqual({ status: 'on' });
  expect(getDeviceStateByMessageKey('lamp', 'status')(store)).toBe('on');
  expect(getDeviceStateByMessageKey('', 'status')(store)).toBeUndefined();
  expect(getDeviceStatesByIdList(['vacuum', 'unknown'])(store)).toEqual({ vacuum: { cleaning: 'off' } });
});
