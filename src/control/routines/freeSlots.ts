import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById, SlotTrackStatus } from '#/devices/devicesSlice';
import { getMaxSlotCount } from '#/devices/schedules/routineSlots';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { getTimers, type Timer } from '#/devices/schedules/timersSlice';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import { sendCommand } from '../deviceOperations';

/**
 * Requests the number of free slots, which is stored in the device's record. If the device doesn't answer, the old
 * number stays.
 */
function requestFreeSlots(localDeviceId: string): void {
  sendCommand(localDeviceId, CommandType.ROUTINE, { action: CommandRoutineAction.COUNT })?.catch(() => {});
}

function storeFreeSlots(localDeviceId: string, openSlotCount: number): void {
  if (getDeviceById(localDeviceId)(getState())?.openSlotCount === openSlotCount) return;
  updateExistingDevice({ localDeviceId, openSlotCount, debugId: 'updateSlotInfo' });
}

/** Updates the number of free slots after a routine was stored or deleted. */
export function refreshFreeSlots(localDeviceId: string): void {
  const state = getState();
  const device = getDeviceById(localDeviceId)(state);
  if (device?.openSlotCount === undefined) return;
  if (device.slotTrackStatus === SlotTrackStatus.device) requestFreeSlots(localDeviceId);
  if (device.slotTrackStatus !== SlotTrackStatus.local) return;
  const users = [
    ...getRoutines(state).flatMap(({ tasks }) => tasks.flatMap(({ devices }) => devices)),
    ...getTimers(state).flatMap(({ savedDevices = [] }) => savedDevices),
  ];
  const used = users.filter((id) => id === localDeviceId).length;
  storeFreeSlots(localDeviceId, getMaxSlotCount(device.hardwareRevision) - used);
}

/** Updates the number of free slots after a timer was stored on its devices, or deleted from them. */
export function updateDeviceSlot({ tasks, savedDevices = [] }: Timer, action: 'put' | 'delete'): void {
  for (const localDeviceId of new Set([...tasks.flatMap(({ devices }) => devices), ...savedDevices])) {
    const device = getDeviceById(localDeviceId)(getState());
    if (device?.slotTrackStatus === SlotTrackStatus.device) requestFreeSlots(localDeviceId);
    if (device?.slotTrackStatus !== SlotTrackStatus.local || device.openSlotCount === undefined) continue;
    const free = device.openSlotCount + (action === 'put' ? -1 : 1);
    const max = getMaxSlotCount(device.hardwareRevision);
    storeFreeSlots(localDeviceId, Math.min(Math.max(free, 0), max));
  }
}
