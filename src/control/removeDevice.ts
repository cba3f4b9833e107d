/*
 * Removes a device and every reference to it. The connection, reported state, room, groups,
 * routines and timers are handled synchronously, and then the record itself goes. The automations
 * are saved one by one in a promise that nobody awaits, so callers can't tell from the return when
 * that is done. Containers left without devices are deleted, while smaller parts such as single
 * tasks or triggers may stay empty.
 */
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceGroupActions, getDeviceGroupsForDeviceId } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import { type DeviceRecord, deviceActions, removeDeviceSignal } from '#/devices/devicesSlice';
import { getRoomForDevice, roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { sendReset } from './deviceOperations';
import { saveAutomation } from './saveAutomation';
import { nameOfTask } from './taskNames';

const TAG = 'removeDevice';

/**
 * Removes a device from the app and from everything that refers to it. If the device can be reached at home, it is
 * reset first. Its automations are changed in the background, because the cloud has to accept the changes.
 */
export function removeDevice(device: DeviceRecord): void {
  const { localDeviceId } = device;
  // An error skips the remaining steps of this block, but not the two dispatches after it.
  try {
    // The reset needs the connection, which is removed next.
    sendReset(localDeviceId);
    useConnectionStore.getState().removeConnection(localDeviceId);
    useDeviceStateStore.getState().removeDeviceState(localDeviceId);
    removeFromRoomAndGroups(device);
    removeFromSchedules(localDeviceId);
    // The list of automations is read before the first wait, so while the device is still in the
    // store. Failed saves are caught inside.
    void removeFromAutomations(device);
  } catch (error) {
    // An invalid record must not prevent the removal.
    warnS(TAG, error);
  }
  // The signal carries the whole record and goes out while the store still has the device. The
  // record is deleted last.
  dispatch(removeDeviceSignal(device));
  dispatch(deviceActions.removeDevice(device));
}

function removeFromRoomAndGroups(device: DeviceRecord): void {
  const { localDeviceId } = device;
  const room = getRoomForDevice(localDeviceId)(getState());
  if (room) dispatch(roomActions.removeDeviceFromRoom({ id: room.id, device }));

  for (const group of getDeviceGroupsForDeviceId(localDeviceId)(getState())) {
    // A group of "old" and "other" keeps "other", while a group of only "old" ends up empty and is
    // deleted.
    const devices = without(group.devices, localDeviceId);
    if (devices.length > 0) dispatch(deviceGroupActions.updateDeviceGroup({ ...group, devices }));
    else dispatch(deviceGroupActions.removeDeviceGroup(group.id));
  }
}

function removeFromSchedules(localDeviceId: string): void {
  const { updateRoutine, deleteRoutine } = routineActions;
  const { updateTimer, deleteTimer } = timerActions;
  // Filtering first means that schedules without the device are never dispatched, so they stay as
  // they are.
  for (const routine of getRoutines(getState()).filter(includesDevice(localDeviceId))) {
    const tasks = removeFromTasks(routine.tasks, localDeviceId);
    // One task with a device is enough to keep the routine. With the tasks [old] and [other], the
    // first becomes empty and the routine stays. With only [old], it is deleted.
    dispatch(hasDevices(tasks) ? updateRoutine({ ...routine, tasks }) : deleteRoutine(routine.id));
  }
  for (const timer of getTimers(getState()).filter(includesDevice(localDeviceId))) {
    const tasks = removeFromTasks(timer.tasks, localDeviceId);
    dispatch(hasDevices(tasks) ? updateTimer({ ...timer, tasks }) : deleteTimer(timer.id));
  }
}

/**
 * Takes the id first so that the result can be passed to `filter`. It throws if a stored schedule
 * has no tasks, which `removeDevice` catches.
 */
const includesDevice =
  (localDeviceId: string) =>
  ({ tasks }: { tasks: ScheduleTask[] }): boolean =>
    tasks.some(({ devices }) => devices.includes(localDeviceId));

const hasDevices = (tasks: ScheduleTask[]): boolean => tasks.some(({ devices }) => devices.length > 0);

/** A task that has no devices left stays in the list. */
export const removeFromTasks = (tasks: readonly ScheduleTask[], localDeviceId: string): ScheduleTask[] =>
  tasks.map((task) => {
    // Tasks without the device keep their identity and their name.
    if (!task.devices.includes(localDeviceId)) return task;
    const devices = task.devices.filter((id) => id !== localDeviceId);
    // The name is worked out from the remaining devices, so it must come after they have been
    // filtered.
    return { ...task, devices, name: nameOfTask({ ...task, devices }) };
  });

async function removeFromAutomations({ localDeviceId, name }: DeviceRecord): Promise<void> {
  // The saves run one after another, so each list sent to the cloud already contains the changes
  // before it.
  for (const automation of getAutomations(getState())) {
    try {
      // The change is applied to the automation that is stored at the time of saving, not to the
      // one from the loop. Undefined as a result means that the automation is to be removed, and
      // one that has already gone stays undefined.
      await saveAutomation(automation.id, (stored) => stored && removeFromAutomation(stored, localDeviceId));
    } catch {
      // Repeats the calculation only to word the log entry. The loop then goes on with the next
      // automation.
      const change = removeFromAutomation(automation, localDeviceId) ? 'updated' : 'removed';
      logger.log(TAG, `After ${name} removed, ${automation.name} could not ${change}`);
    }
  }
}

/**
 * Returns the automation without the device, or undefined if no action has any devices left. Triggers are kept even
 * without devices. An automation that doesn't refer to the device is returned as it is.
 */
function removeFromAutomation(automation: Automation, localDeviceId: string): Automation | undefined {
  const { triggers, actions } = automation;
  // Triggers may have no device, hence the optional access. Actions have their devices directly in
  // `entityInfo`, so both can be searched in one list.
  const refersToDevice = [...triggers.map(({ device }) => device), ...actions].some((devices) =>
    devices?.entityInfo.some((entity) => entity.localDeviceId === localDeviceId),
  );
  // Must come before the check for remaining actions. Otherwise, an unrelated automation whose
  // actions are already empty would be removed too.
  if (!refersToDevice) return automation;
  const remaining = removeFromActions(actions, localDeviceId);
  if (remaining.length === 0) return undefined;
  return {
    ...automation,
    triggers: removeFromTriggers(triggers, localDeviceId),
    actions: remaining,
  };
}

/**
 * The actions [old] and [old, other] become the single action [other]. Actions that had no devices
 * before are dropped as well.
 */
export const removeFromActions = (actions: Automation['actions'], localDeviceId: string) =>
  actions
    .map((action) => ({ ...action, entityInfo: without(action.entityInfo, localDeviceId) }))
    .filter(({ entityInfo }) => entityInfo.length > 0);

/**
 * Unlike actions, triggers are never dropped, so the list keeps its length and order.
 */
export const removeFromTriggers = (triggers: Automation['triggers'], localDeviceId: string) =>
  triggers.map((trigger) => {
    const { device } = trigger;
    if (!device) return trigger;
    return { ...trigger, device: { ...device, entityInfo: without(device.entityInfo, localDeviceId) } };
  });

/**
 * Returns a new list and leaves the given one unchanged. If the id occurs more than once, each
 * entry goes.
 */
const without = (devices: readonly DeviceRef[], localDeviceId: string): DeviceRef[] =>
  devices.filter((device) => device.localDeviceId !== localDeviceId);
