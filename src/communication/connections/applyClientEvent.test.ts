import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import type { ClientEvent } from '../clients/clientEvents';
import { type FirmwareReport, FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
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

// The firmware service finds out whether an update has succeeded, and stores the result in the lamp's record.
describe('when a lamp reports its firmware version, the firmware service', () => {
  /** Returns what the firmware service receives when the lamp reports version V2. */
  function reportVersion2() {
    const firmwareService = vi.fn<(report: FirmwareReport) => void>();
    handleFirmwareReports(firmwareService);
    const payload = { localDeviceId: 'lamp', fwVersion: 'V2' };
    applyClientEvent({ type: 'handle_fw_update_state_check', payload });

    expect(firmwareService).toHaveBeenCalledOnce();
    const { eventSource, device, data, updateUtils } = firmwareService.mock.calls[0]![0];
    return {
      source: eventSource,
      record: device,
      version: data.fwVersion,
      updateRecord: updateUtils.updateDevice,
    };
  }

  it('receives the version together with the lamp’s record', () => {
    startWithDevice(lamp);

    expect(reportVersion2()).toMatchObject({
      version: 'V2',
      record: lamp,
      source: FWUpdateEvent.LOCAL_REST, // the lamp has reported this at home, not through the cloud
    });
  });

  it('receives a function that updates the lamp’s record', () => {
    const { readRecord } = startWithDevice(lamp);
    const { updateRecord } = reportVersion2();

    updateRecord({ localDeviceId: 'lamp', firmwareVersion: 'V2' });

    expect(readRecord()?.firmwareVersion).toBe('V2');
  });

  it('can’t bring back a lamp that was removed in the meantime', () => {
    const { dispatch, readRecord } = startWithDevice(lamp);
    const { updateRecord } = reportVersion2();
    dispatch(deviceActions.removeDevice(lamp));

    updateRecord({ localDeviceId: 'lamp', firmwareVersion: 'V2' });

    expect(readRecord()).toBeUndefined();
  });
});
