import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById, SlotTrackStatus } from '#/devices/devicesSlice';
import { getMaxSlotCount } from '#/devices/schedules/routineSlots';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { getTimers, type Timer } from '#/devices/schedules/timersSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { sendCommand } from '../deviceOperations';

/** The device's answer arrives in its record; without one the old count stays. */
function askForCount(localDeviceId: string): void {
  sendCommand(localDeviceId, CommandType.ROUTINE, { action: CommandRoutineAction.COUNT })?.catch(() => {});
}

function writeCount(localDeviceId: string, openSlotCount: number): void {
  if (getDeviceById(localDeviceId)(getState())?.openSlotCount === openSlotCount) return;
  updateKnownDevice({ localDeviceId, openSlotCount, debugId: 'updateSlotInfo' });
}

/** Brings the number of free slots up to date after a routine was stored or deleted. */
export function refreshFreeSlots(localDeviceId: string): void {
  const state = getState();
  const device = getDeviceById(localDeviceId)(state);
  if (device?.openSlotCount === undefined) return;
  if (device.slotTrackStatus === SlotTrackStatus.device) askForCount(localDeviceId);
  if (device.slotTrackStatus !== SlotTrackStatus.local) return;
  const users = [
    ...getRoutines(state).flatMap(({ tasks }) => tasks.flatMap(({ devices }) => devices)),
    ...getTimers(state).flatMap(({ savedDevices = [] }) => savedDevices),
  ];
  const used = users.filter((id) => id === localDeviceId).length;
  writeCount(localDeviceId, getMaxSlotCount(device.hardwareRevision) - used);
}

/** Counts the slot of a timer that was just stored on its devices or deleted from them. */
export function updateDeviceSlot({ tasks, savedDevices = [] }: Timer, action: 'put' | 'delete'): void {
  for (const localDeviceId of new Set([...tasks.flatMap(({ devices }) => devices), ...savedDevices])) {
    const device = getDeviceById(localDeviceId)(getState());
    if (device?.slotTrackStatus === SlotTrackStatus.device) askForCount(localDeviceId);
    if (device?.slotTrackStatus !== SlotTrackStatus.local || device.openSlotCount === undefined) continue;
    const free = device.openSlotCount + (action === 'put' ? -1 : 1);
    const max = getMaxSlotCount(device.hardwareRevision);
    writeCount(localDeviceId, Math.min(Math.max(free, 0), max));
  }
}
