/*
 * Sends a firmware report through applyClientEvent to a mock that is registered as the firmware
 * service. The service receives the device's record, the reported data and a function that updates
 * the record. The tests check what is passed on, then call that function from within the service,
 * once with the lamp still in the store and once after its removal.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { type FirmwareReport, FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import { applyClientEvent } from './applyClientEvent';

// The app's firmware service decides what follows from a new version, for example that an update was successful.

describe('the version that a lamp reports', () => {
  const lamp = createWhiteLamp('lamp');
  const reportVersion = {
    type: 'handle_fw_update_state_check',
    payload: { localDeviceId: 'lamp', fwVersion: 'V2' },
  } as const;
  const firmwareService = vi.fn<(report: FirmwareReport) => void>();

  // The store and the mock are renewed for each test. Without the reset, the implementation set by
  // one test would also run in the next.
  beforeEach(() => {
    createTestStore([devicesSlice]).dispatch(deviceActions.addDevice(lamp));
    firmwareService.mockReset();
    handleFirmwareReports(firmwareService);
  });

  it('is passed to the firmware service', () => {
    applyClientEvent(reportVersion);

    // Compares the whole list of calls, so a second call or a further argument would fail too. The
    // function is new to the test, so only its type is checked.
    expect(firmwareService.mock.calls).toEqual([
      [
        {
          device: lamp,
          data: { fwVersion: 'V2' },
          eventSource: FWUpdateEvent.LOCAL_REST, // reported at home
          updateUtils: { updateDevice: expect.any(Function) },
        },
      ],
    ]);
  });

  it('can be stored by the firmware service', () => {
    firmwareService.mockImplementation(({ updateUtils }) =>
      updateUtils.updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' }),
    );

    // The checks follow without waiting, so the event has to reach the service and the store
    // before this call returns.
    applyClientEvent(reportVersion);

    expect(firmwareService).toHaveBeenCalledOnce();
    expect(getState().devices.lamp?.firmwareVersion).toBe('V2');
  });

  it('is not stored if the user has removed the lamp in the meantime', () => {
    firmwareService.mockImplementation(({ updateUtils }) => {
      // Removed inside the service, thus after the report was passed on with the lamp's record,
      // but before the version is stored.
      dispatch(deviceActions.removeDevice(lamp));
      updateUtils.updateDevice({ localDeviceId: 'lamp', firmwareVersion: 'V2' });
    });

    applyClientEvent(reportVersion);

    expect(firmwareService).toHaveBeenCalledOnce();
    // The late update must not bring the record back, not even one with only an id and a version.
    expect(getState().devices.lamp).toBeUndefined();
  });
});
