import { expect, it } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { FWUpdateEvent } from '../clients/firmwareReports';
import { applyClientEvent } from './applyClientEvent';
import { startFirmwareService } from './testing/startFirmwareService';
import { startWithDevice } from './testing/startWithDevice';

// The app's firmware service decides what follows from a new version, for example that an update was successful.

const lamp = createWhiteLamp('lamp');

it('the firmware service receives the version that a lamp reports', () => {
  startWithDevice(lamp);
  const firmwareService = startFirmwareService();

  lampReportsVersion('V2');

  expect(firmwareService.receivedReports()).toEqual([
    { device: lamp, data: { fwVersion: 'V2' }, eventSource: FWUpdateEvent.LOCAL_REST }, // reported at home
  ]);
});

it('the firmware service can store the version in the lamp’s record', () => {
  const { readRecord } = startWithDevice(lamp);
  const firmwareService = startFirmwareService();

  lampReportsVersion('V2');
  firmwareService.storeVersion('V2');

  expect(readRecord()?.firmwareVersion).toBe('V2');
});

it('a lamp that the user removes before its version is stored stays removed', () => {
  const { readRecord, dispatch } = startWithDevice(lamp);
  const firmwareService = startFirmwareService();

  lampReportsVersion('V2');
  dispatch(deviceActions.removeDevice(lamp));
  firmwareService.storeVersion('V2');

  expect(readRecord()).toBeUndefined();
});

function lampReportsVersion(fwVersion: string): void {
  applyClientEvent({
    type: 'handle_fw_update_state_check',
    payload: { localDeviceId: 'lamp', fwVersion },
  });
}
