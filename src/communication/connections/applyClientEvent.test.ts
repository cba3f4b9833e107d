import type { UnknownAction } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/records';
import type { ClientEvent } from '../clients/clientEvents';
import { type FirmwareReport, FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import { applyClientEvent } from './applyClientEvent';
import { useDeviceStateStore } from './deviceStateStore';

// A client is the app's end of the link to a device. Its events contain what the device has reported.

const lamp = createWhiteLamp('lamp');
/** Called with each action that the app dispatches. */
const onAction = vi.fn<(action: UnknownAction) => void>();

beforeEach(() => {
  useDeviceStateStore.getState().resetAllState();
  createTestStore([devicesSlice], onAction);
  dispatch(deviceActions.addDevice(lamp));
  onAction.mockClear();
});

const shownStates = () => useDeviceStateStore.getState().deviceState;

it('the state that a lamp reports is shown', () => {
  applyClientEvent({
    type: 'update_device_state',
    payload: { localDeviceId: 'lamp', state: { status: 'on' } },
  });

  expect(shownStates()).toEqual({ lamp: { status: 'on' } });
});

it('the Wi-Fi that a lamp reports is stored in its record', () => {
  applyClientEvent({ type: 'update_device', payload: { localDeviceId: 'lamp', ssid: 'Home' } });

  expect(getState().devices.lamp?.ssid).toBe('Home');
});

// A device is unknown after the user has removed it. An id can also be the name of a built-in property.
it.each<ClientEvent>([
  { type: 'update_device_state', payload: { localDeviceId: 'removed-lamp', state: { status: 'on' } } },
  { type: 'update_device_state', payload: { localDeviceId: 'constructor', state: { status: 'on' } } },
  { type: 'update_slot_count', payload: { localDeviceId: 'removed-lamp', openSlotCount: 3 } },
  { type: 'update_device', payload: { localDeviceId: 'removed-lamp', ssid: 'Home' } },
])('the event $type of the unknown device $payload.localDeviceId is ignored', (event) => {
  applyClientEvent(event);

  expect(shownStates()).toEqual({});
  expect(onAction).not.toHaveBeenCalled();
});

// A device can store only a few routines, each in a slot. Old lamps don't count their free slots, so the app does that.
describe('free slots:', () => {
  // The values of `slotTrackStatus`.
  const DEVICE = 'device';
  const APP = 'local';

  /** Every new connection to a device causes this event. */
  const connect = (localDeviceId: string) =>
    applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId } });

  it.each([
    ['the app counts those of a lamp with old firmware', { firmwareVersion: 'V1.1.1.102', countedBy: APP }],
    ['a lamp with newer firmware counts them itself', { firmwareVersion: 'V1.1.1.103', countedBy: DEVICE }],
    ['a lamp with unknown firmware counts them itself', { firmwareVersion: undefined, countedBy: DEVICE }],
  ])('%s', (_, { firmwareVersion, countedBy }) => {
    dispatch(deviceActions.addDevice(createWhiteLamp('new-lamp', { firmwareVersion })));
    connect('new-lamp');

    expect(getState().devices['new-lamp']?.slotTrackStatus).toBe(countedBy);
  });

  it('a vacuum counts them itself, whatever its firmware', () => {
    dispatch(deviceActions.addDevice(createVacuum('vacuum', { firmwareVersion: 'V1.0.0.1' })));
    connect('vacuum');

    expect(getState().devices.vacuum?.slotTrackStatus).toBe(DEVICE);
  });

  it('a lamp that reports their number counts them itself', () => {
    applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId: 'lamp', openSlotCount: 3 } });

    expect(getState().devices.lamp).toMatchObject({ openSlotCount: 3, slotTrackStatus: DEVICE });
  });

  // Each change of the lamp's record is uploaded to the cloud, so a needless one would cost a request.
  it('a lamp’s record isn’t changed again when the lamp connects again', () => {
    connect('lamp');
    expect(onAction).toHaveBeenCalledOnce();
    onAction.mockClear();

    connect('lamp');

    expect(onAction).not.toHaveBeenCalled();
  });
});

// The app's firmware service decides what follows from a new version, for example that an update was successful.
describe('the firmware version that a lamp reports', () => {
  const reportVersion = {
    type: 'handle_fw_update_state_check',
    payload: { localDeviceId: 'lamp', fwVersion: 'V2' },
  } as const;
  const firmwareService = vi.fn<(report: FirmwareReport) => void>();

  beforeEach(() => {
    firmwareService.mockReset();
    handleFirmwareReports(firmwareService);
  });

  it('is passed to the firmware service', () => {
    applyClientEvent(reportVersion);

    expect(firmwareService.mock.calls).toEqual([
      [
        {
          device: lamp,
          data: { fwVersion: 'V2' },
          eventSource: FWUpdateEvent.LOCAL_REST, // reported at home
          updateUtils: expect.anything(), // the next test uses it
        },
      ],
    ]);
  });

  it('can be stored by the firmware service', () => {
    firmwareService.mockImplementation(({ updateUtils }) =>
      updateUtils.updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' }),
    );

    applyClientEvent(reportVersion);

    expect(firmwareService).toHaveBeenCalledOnce();
    expect(getState().devices.lamp?.firmwareVersion).toBe('V2');
  });

  it('is not stored if the user has removed the lamp in the meantime', () => {
    firmwareService.mockImplementation(({ updateUtils }) => {
      dispatch(deviceActions.removeDevice(lamp));
      updateUtils.updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' });
    });

    applyClientEvent(reportVersion);

    expect(firmwareService).toHaveBeenCalledOnce();
    expect(getState().devices.lamp).toBeUndefined();
  });
});
