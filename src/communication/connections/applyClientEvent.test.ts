import { beforeEach, describe, expect, it } from 'vitest';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import type { ClientEvent } from '../clients/clientEvents';
import { applyClientEvent } from './applyClientEvent';
import { useDeviceStateStore } from './deviceStateStore';
import { startWithDevice } from './testing/startWithDevice';

// A client is the app's end of the link to a device. Its events contain what the device has reported.

const lamp = createWhiteLamp('lamp');
const shownStates = () => useDeviceStateStore.getState().deviceState;

beforeEach(() => useDeviceStateStore.getState().resetAllState());

it('the state that a lamp reports is shown', () => {
  startWithDevice(lamp);

  applyClientEvent({
    type: 'update_device_state',
    payload: { localDeviceId: 'lamp', state: { status: 'on' } },
  });

  expect(shownStates()).toEqual({ lamp: { status: 'on' } });
});

it('the free slots and the Wi-Fi that a lamp reports are stored in its record', () => {
  const { readRecord } = startWithDevice(lamp);

  applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId: 'lamp', openSlotCount: 3 } });
  applyClientEvent({ type: 'update_device', payload: { localDeviceId: 'lamp', ssid: 'Home' } });

  expect(readRecord()).toMatchObject({ openSlotCount: 3, ssid: 'Home' });
});

describe.each([
  ['was removed', 'removed-lamp'],
  ['has never existed, but has the name of a built-in property', 'constructor'],
])('if a device %s,', (_, localDeviceId) => {
  it.each<ClientEvent>([
    { type: 'update_device_state', payload: { localDeviceId, state: { status: 'on' } } },
    { type: 'update_slot_count', payload: { localDeviceId, openSlotCount: 3 } },
    { type: 'update_device', payload: { localDeviceId, ssid: 'Home' } },
  ])('its event $type is ignored', (event) => {
    const { onStoreChange } = startWithDevice(lamp);

    applyClientEvent(event);

    expect(shownStates()).toEqual({});
    expect(onStoreChange).not.toHaveBeenCalled();
  });
});
