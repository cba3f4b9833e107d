import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { type FirmwareReport, FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import { applyClientEvent } from './applyClientEvent';
import { useDeviceStateStore } from './deviceStateStore';

/* A client is the app's end of the link to a device. `applyClientEvent` stores what it reports, or passes it on. */

/** Who counts the free slots for routines on a device, according to its record (`slotTrackStatus`). */
const COUNTED_BY_APP = 'local';
const COUNTED_BY_DEVICE = 'device';

const lamp = createWhiteLamp('lamp');

beforeEach(() => useDeviceStateStore.getState().resetAllState());

/** Creates a store with one device. `onChange` is called for every further change. */
function startWith(device: DeviceRecord) {
  const onChange = vi.fn();
  const store = createTestStore([devicesSlice], onChange);
  store.dispatch(deviceActions.addDevice(device));
  onChange.mockClear();
  return {
    onChange,
    dispatch: store.dispatch,
    readRecord: () => store.getState().devices[device.localDeviceId],
  };
}

describe('when a device has connected,', () => {
  const reportNewConnection = (localDeviceId: string) =>
    applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId } });

  it.each([
    [
      'the app counts the free slots of a lamp with old firmware',
      { firmwareVersion: 'V1.1.1.102', slotTrackStatus: COUNTED_BY_APP },
    ],
    [
      'a lamp with newer firmware counts its own free slots',
      { firmwareVersion: 'V1.1.1.103', slotTrackStatus: COUNTED_BY_DEVICE },
    ],
    [
      'a lamp with unknown firmware counts its own free slots',
      { firmwareVersion: undefined, slotTrackStatus: COUNTED_BY_DEVICE },
    ],
  ])('%s', (_, { firmwareVersion, slotTrackStatus }) => {
    const { readRecord } = startWith({ ...lamp, firmwareVersion });

    reportNewConnection('lamp');

    expect(readRecord()?.slotTrackStatus).toBe(slotTrackStatus);
  });

  it('a vacuum counts its own free slots, whatever its firmware', () => {
    const { readRecord } = startWith(createVacuum('vacuum', { firmwareVersion: 'V1.0.0.1' }));

    reportNewConnection('vacuum');

    expect(readRecord()?.slotTrackStatus).toBe(COUNTED_BY_DEVICE);
  });

  it('its record is not changed again by further connections, because each change is uploaded', () => {
    const { onChange } = startWith(lamp);

    reportNewConnection('lamp');
    reportNewConnection('lamp');

    expect(onChange).toHaveBeenCalledOnce();
  });
});

describe('what a client reports about its device', () => {
  function reportEverythingAbout(localDeviceId: string): void {
    applyClientEvent({ type: 'update_device_state', payload: { localDeviceId, state: { status: 'on' } } });
    applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId, openSlotCount: 3 } });
    applyClientEvent({ type: 'update_device', payload: { localDeviceId, ssid: 'Home' } });
  }

  it('is stored', () => {
    const { readRecord } = startWith(lamp);

    reportEverythingAbout('lamp');

    expect(useDeviceStateStore.getState().deviceState).toEqual({ lamp: { status: 'on' } });
    expect(readRecord()).toMatchObject({
      openSlotCount: 3,
      slotTrackStatus: COUNTED_BY_DEVICE, // because the device has reported the count
      ssid: 'Home',
    });
  });

  it.each([
    ['was removed', 'removed-lamp'],
    ['has never existed, but has the name of a built-in property', 'constructor'],
  ])('is ignored if the device %s', (_, localDeviceId) => {
    const { onChange } = startWith(lamp);

    reportEverythingAbout(localDeviceId);

    expect(useDeviceStateStore.getState().deviceState).toEqual({});
    expect(onChange).not.toHaveBeenCalled();
  });
});

describe('a firmware report', () => {
  const reports: FirmwareReport[] = [];
  beforeEach(() => {
    reports.length = 0;
    handleFirmwareReports((report) => reports.push(report));
  });

  const reportFirmware = () =>
    applyClientEvent({
      type: 'handle_fw_update_state_check',
      payload: { localDeviceId: 'lamp', fwVersion: 'V2' },
    });

  it('is passed on to the firmware service with the lamp’s record', () => {
    startWith(lamp);

    reportFirmware();

    expect(reports).toMatchObject([
      // The source is a lamp that serves requests at home.
      { eventSource: FWUpdateEvent.LOCAL_REST, device: lamp, data: { fwVersion: 'V2' } },
    ]);
  });

  describe('lets the firmware service', () => {
    /** The report contains a function with which the firmware service stores the new version after the update. */
    const storeNewVersion = () =>
      reports[0]!.updateUtils.updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' });

    it('change the lamp’s record later', () => {
      const { readRecord } = startWith(lamp);
      reportFirmware();

      storeNewVersion();

      expect(readRecord()?.firmwareVersion).toBe('V2');
    });

    it('change nothing if the lamp has been removed in the meantime', () => {
      const { dispatch, readRecord } = startWith(lamp);
      reportFirmware();
      dispatch(deviceActions.removeDevice(lamp));

      storeNewVersion();

      expect(readRecord()).toBeUndefined();
    });
  });
});
