import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import { applyClientEvent } from './applyClientEvent';
import { useDeviceStateStore } from './deviceStateStore';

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

describe('the free routine slots', () => {
  it.each([
    ['are counted by the app for lamps with old firmware', { firmwareVersion: 'V1.1.1.102' }, 'local'],
    ['are counted by lamps with newer firmware', { firmwareVersion: 'V1.1.1.103' }, 'device'],
    ['are counted by lamps with unknown firmware', { firmwareVersion: undefined }, 'device'],
  ])('%s', (_, fields, slotTrackStatus) => {
    const { readRecord } = startWith({ ...lamp, ...fields });

    applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId: 'lamp' } });

    expect(readRecord()?.slotTrackStatus).toBe(slotTrackStatus);
  });

  it('are counted by a vacuum, whatever its firmware', () => {
    const { readRecord } = startWith(createVacuum('vacuum', { firmwareVersion: 'V1.0.0.1' }));

    applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId: 'vacuum' } });

    expect(readRecord()?.slotTrackStatus).toBe('device');
  });

  it('cause no further change if it is already stored who counts them', () => {
    const { onChange } = startWith(lamp);

    applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId: 'lamp' } });
    applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId: 'lamp' } });

    expect(onChange).toHaveBeenCalledOnce(); // each change uploads the settings to the cloud
  });
});

describe('what a client reports', () => {
  function reportEverythingAbout(localDeviceId: string): void {
    applyClientEvent({ type: 'update_device_state', payload: { localDeviceId, state: { status: 'on' } } });
    applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId, openSlotCount: 3 } });
    applyClientEvent({ type: 'update_device', payload: { localDeviceId, ssid: 'Home' } });
  }

  it('is stored', () => {
    const { readRecord } = startWith(lamp);

    reportEverythingAbout('lamp');

    expect(useDeviceStateStore.getState().deviceState).toEqual({ lamp: { status: 'on' } });
    expect(readRecord()).toMatchObject({ openSlotCount: 3, slotTrackStatus: 'device', ssid: 'Home' });
  });

  it.each(['removed-lamp', 'constructor'])(
    'is ignored if the device does not exist (%s)',
    (localDeviceId) => {
      const { onChange } = startWith(lamp);

      reportEverythingAbout(localDeviceId);

      expect(useDeviceStateStore.getState().deviceState).toEqual({});
      expect(onChange).not.toHaveBeenCalled();
    },
  );
});

describe('a firmware report', () => {
  const onReport = vi.fn();
  beforeEach(() => {
    onReport.mockClear();
    handleFirmwareReports(onReport);
  });

  const reportFirmware = () =>
    applyClientEvent({
      type: 'handle_fw_update_state_check',
      payload: { localDeviceId: 'lamp', fwVersion: 'V2' },
    });

  it('is passed on with the lamp’s record', () => {
    startWith(lamp);

    reportFirmware();

    expect(onReport).toHaveBeenCalledOnce();
    expect(onReport.mock.lastCall).toMatchObject([
      { eventSource: FWUpdateEvent.LOCAL_REST, device: lamp, data: { fwVersion: 'V2' } },
    ]);
  });

  it('can change the lamp’s record later, but not restore a removed lamp', () => {
    const { dispatch, readRecord } = startWith(lamp);
    reportFirmware();
    const { updateDevice } = onReport.mock.lastCall![0].updateUtils;

    updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' });
    expect(readRecord()?.firmwareVersion).toBe('V2');

    dispatch(deviceActions.removeDevice(lamp));
    updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' });
    expect(readRecord()).toBeUndefined();
  });
});
