import { logS } from '#/core/logging/log';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { compare } from '#/core/versions';
import { type DeviceRecord, getDevices, SlotTrackStatus } from '#/devices/devicesSlice';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { LAST_LIGHT_FW_VERSION_OF_W600 } from '#/devices/schedules/routineSlots';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import type { ClientEvent } from '../clients/clientEvents';
import { FWUpdateEvent, reportFirmware } from '../clients/firmwareReports';
import { useDeviceStateStore } from './deviceStateStore';

/** Returns whether the device or the app counts the free routine slots. Older lamps don't count them. */
function wantedSlotTrackStatus({ productId, firmwareVersion }: DeviceRecord): SlotTrackStatus {
  const isOldLamp =
    getIdentTypeByProductId(productId) === IdentVariants.lighting &&
    compare(firmwareVersion, LAST_LIGHT_FW_VERSION_OF_W600, '<');
  return isOldLamp ? SlotTrackStatus.local : SlotTrackStatus.device;
}

/** Updates the stores. Events of removed devices are ignored. */
export function applyClientEvent({ type, payload }: ClientEvent): void {
  const { localDeviceId } = payload;
  const device = ownEntry(getDevices(getState()), localDeviceId);
  if (!device) return;
  switch (type) {
    case 'update_slot_track_status': {
      const slotTrackStatus = wantedSlotTrackStatus(device);
      if (device.slotTrackStatus === slotTrackStatus) return;
      updateExistingDevice({ localDeviceId, slotTrackStatus, debugId: 'clientEvents slotTrackStatus' });
      return;
    }
    case 'update_slot_count':
      updateExistingDevice({
        localDeviceId,
        openSlotCount: payload.openSlotCount,
        slotTrackStatus: SlotTrackStatus.device,
        debugId: 'clientEvents openSlotCount',
      });
      return;
    case 'update_device_state':
      useDeviceStateStore.getState().updateDeviceState(payload);
      return;
    case 'update_device':
      updateExistingDevice(payload);
      return;
    case 'handle_fw_update_state_check': {
      const { localDeviceId: _id, ...data } = payload;
      reportFirmware({
        eventSource: FWUpdateEvent.LOCAL_REST,
        device,
        data,
        updateUtils: { updateDevice: updateExistingDevice },
      }).catch((error) => logS('applyClientEvent', error));
    }
  }
}
