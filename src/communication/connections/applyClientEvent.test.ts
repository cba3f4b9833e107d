import { beforeEach, describe, expect, it } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { type FirmwareReport, FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import { applyClientEvent } from './applyClientEvent';
import { useDeviceStateStore } from './deviceStateStore';
import { startWithDevice } from './testing/startWithDevice';

/* A client is the app's end of the link to a device. `applyClientEvent` stores what it reports, or passes it on. */

const lamp = createWhiteLamp('lamp');

beforeEach(() => useDeviceStateStore.getState().resetAllState());

describe('what a client reports about its device', () => {
  function reportEverythingAbout(localDeviceId: string): void {
    applyClientEvent({ type: 'update_device_state', payload: { localDeviceId, state: { status: 'on' } } });
    applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId, openSlotCount: 3 } });
    applyClientEvent({ type: 'update_device', payload: { localDeviceId, ssid: 'Home' } });
  }

  it('is stored', () => {
    const { readRecord } = startWithDevice(lamp);

    reportEverythingAbout('lamp');

    expect(useDeviceStateStore.getState().deviceState).toEqual({ lamp: { status: 'on' } });
    expect(readRecord()).toMatchObject({ openSlotCount: 3, ssid: 'Home' });
  });

  it.each([
    ['was removed', 'removed-lamp'],
    ['has never existed, but has the name of a built-in property', 'constructor'],
  ])('is ignored if the device %s', (_, localDeviceId) => {
    const { onStoreChange } = startWithDevice(lamp);

    reportEverythingAbout(localDeviceId);

    expect(useDeviceStateStore.getState().deviceState).toEqual({});
    expect(onStoreChange).not.toHaveBeenCalled();
  });
});

describe('the firmware service', () => {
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

  /** Does what the firmware service does after an update. Each report contains a function for this. */
  const storeNewVersion = () =>
    reports[0]!.updateUtils.updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' });

  it('receives a lamp’s firmware report together with the lamp’s record', () => {
    startWithDevice(lamp);

    reportFirmware();

    expect(reports).toMatchObject([
      {
        eventSource: FWUpdateEvent.LOCAL_REST, // the lamp has reported this at home, not through the cloud
        device: lamp,
        data: { fwVersion: 'V2' },
      },
    ]);
  });

  it('can store the new version in the lamp’s record', () => {
    const { readRecord } = startWithDevice(lamp);
    reportFirmware();

    storeNewVersion();

    expect(readRecord()?.firmwareVersion).toBe('V2');
  });

  it('can’t bring back a lamp that was removed during the update', () => {
    const { dispatch, readRecord } = startWithDevice(lamp);
    reportFirmware();
    dispatch(deviceActions.removeDevice(lamp));

    storeNewVersion();

    expect(readRecord()).toBeUndefined();
  });
});
