/*
 * Builds a task's name from the records that the store has for its IDs. The state is read once per
 * call, so a finished name doesn't follow later changes.
 */
import { getState } from '#/core/store/storeAccess';
import { joinNames } from '#/devices/composeSelectionName';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';

/** Composes a task's name from its rooms, groups and devices. */
export function nameOfTask({ devices, rooms = [], groups = [] }: ScheduleTask): string {
  const state = getState();
  // Devices without a record are left out. Rooms and groups come in the store's order, devices in
  // the task's.
  return joinNames(
    devices.flatMap((id) => getDeviceById(id)(state) ?? []),
    getRooms(state).filter(({ id }) => rooms.includes(id)),
    getDeviceGroups(state).filter(({ id }) => groups.includes(id)),
  );
}
