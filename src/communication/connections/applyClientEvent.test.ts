import { beforeEach, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import { applyClientEvent } from './applyClientEvent';
import { useDeviceStateStore } from './deviceStateStore';

const lamp = { localDeviceId: 'a', productId: '@tovra.lighting.cw-ww.e27' };

/**
 * Creates a store with one device. `onAction` counts the writes, because each one uploads the settings to the cloud.
 */
function startWith(device: DeviceRecord) {
  const onAction = vi.fn();
  const store = createTestStore([devicesSlice], onAction);
  store.dispatch(deviceActions.addDevice(device));
  onAction.mockClear();
  return { dispatch: store.dispatch, onAction, record: () => store.getState().devices.a! };
}

beforeEach(() => useDeviceStateStore.getState().resetAllState());

it.each([
  [{ firmwareVersion: 'V1.1.1.102' }, 'local'],
  [{ firmwareVersion: 'V1.1.1.103' }, 'device'],
  [{}, 'device'],
  [{ productId: '@tovra.cleaning.zr2', firmwareVersion: 'V1.0.0.1' }, 'device'],
])('stores only once where the slots of %j are counted', (fields, slotTrackStatus) => {
  const { onAction, record } = startWith({ ...lamp, ...fields });
  for (let i = 0; i < 2; i++) {
    applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId: 'a' } });
  }
  expect(record().slotTrackStatus).toBe(slotTrackStatus);
  expect(onAction).toHaveBeenCalledOnce();
});

it('stores states and device fields, but not those of removed devices', () => {
  const { record } = startWith(lamp);
  for (const localDeviceId of ['a', 'removed', 'constructor']) {
    applyClientEvent({ type: 'update_device_state', payload: { localDeviceId, state: { status: 'on' } } });
    applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId, openSlotCount: 3 } });
    applyClientEvent({ type: 'update_device', payload: { localDeviceId, ssid: 'Home' } });
  }
  expect(useDeviceStateStore.getState().deviceState).toEqual({ a: { status: 'on' } });
  expect(record()).toMatchObject({ openSlotCount: 3, slotTrackStatus: 'device', ssid: 'Home' });
});

it('passes on a firmware report, whose late result does not restore a removed device', () => {
  const { dispatch, record } = startWith(lamp);
  const reports = vi.fn();
  handleFirmwareReports(reports);
  applyClientEvent({
    type: 'handle_fw_update_state_check',
    payload: { localDeviceId: 'a', fwVersion: 'V2' },
  });
  const report = { eventSource: FWUpdateEvent.LOCAL_REST, device: lamp, data: { fwVersion: 'V2' } };
  expect(reports.mock.calls).toMatchObject([[report]]);

  const { updateDevice } = reports.mock.calls[0]![0].updateUtils;
  updateDevice({ localDeviceId: 'a', firmwareVersion: 'V2' });
  expect(record().firmwareVersion).toBe('V2');
  dispatch(deviceActions.removeDevice(lamp));
  updateDevice({ localDeviceId: 'a', firmwareVersion: 'V2' });
  expect(record()).toBeUndefined();
});
