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
 * Takes a device out of the app and out of everything that names it; one that is reached at home is
 * reset first. The automations, which the cloud has to accept, follow behind.
 */
export function removeDevice(device: DeviceRecord): void {
  const { localDeviceId } = device;
  try {
    // While there still is a connection to send it through.
    sendReset(localDeviceId);
    useConnectionStore.getState().removeConnection(localDeviceId);
    useDeviceStateStore.getState().removeDeviceState(localDeviceId);
    leaveRoomAndGroups(device);
    leaveSchedules(localDeviceId);
    void leaveAutomations(device);
  } catch (error) {
    // A record that makes no sense must not keep the device here.
    warnS(TAG, error);
  }
  dispatch(removeDeviceSignal(device));
  dispatch(deviceActions.removeDevice(device));
}

function leaveRoomAndGroups(device: DeviceRecord): void {
  const { localDeviceId } = device;
  const room = getRoomForDevice(localDeviceId)(getState());
  if (room) dispatch(roomActions.removeDeviceFromRoom({ id: room.id, device }));

  for (const group of getDeviceGroupsForDeviceId(localDeviceId)(getState())) {
    const devices = without(group.devices, localDeviceId);
    if (devices.length > 0) dispatch(deviceGroupActions.updateDeviceGroup({ ...group, devices }));
    else dispatch(deviceGroupActions.removeDeviceGroup(group.id));
  }
}

function leaveSchedules(localDeviceId: string): void {
  const { updateRoutine, deleteRoutine } = routineActions;
  const { updateTimer, deleteTimer } = timerActions;
  for (const routine of getRoutines(getState()).filter(names(localDeviceId))) {
    const tasks = leaveTasks(routine.tasks, localDeviceId);
    dispatch(hasDevices(tasks) ? updateRoutine({ ...routine, tasks }) : deleteRoutine(routine.id));
  }
  for (const timer of getTimers(getState()).filter(names(localDeviceId))) {
    const tasks = leaveTasks(timer.tasks, localDeviceId);
    dispatch(hasDevices(tasks) ? updateTimer({ ...timer, tasks }) : deleteTimer(timer.id));
  }
}

const names =
  (localDeviceId: string) =>
  ({ tasks }: { tasks: ScheduleTask[] }): boolean =>
    tasks.some(({ devices }) => devices.includes(localDeviceId));

const hasDevices = (tasks: ScheduleTask[]): boolean => tasks.some(({ devices }) => devices.length > 0);

/** The tasks without the device. One that it leaves empty stays, for the others' sake. */
export const leaveTasks = (tasks: readonly ScheduleTask[], localDeviceId: string): ScheduleTask[] =>
  tasks.map((task) => {
    if (!task.devices.includes(localDeviceId)) return task;
    const devices = task.devices.filter((id) => id !== localDeviceId);
    return { ...task, devices, name: nameOfTask({ ...task, devices }) };
  });

async function leaveAutomations({ localDeviceId, name }: DeviceRecord): Promise<void> {
  for (const automation of getAutomations(getState())) {
    try {
      await saveAutomation(automation.id, (stored) => stored && leaveAutomation(stored, localDeviceId));
    } catch {
      const change = leaveAutomation(automation, localDeviceId) ? 'updated' : 'removed';
      logger.log(TAG, `After ${name} removed, ${automation.name} could not ${change}`);
    }
  }
}

/**
 * The automation itself when it does not name the device, none when nobody is left to act. A trigger
 * stays even without devices.
 */
function leaveAutomation(automation: Automation, localDeviceId: string): Automation | undefined {
  const { triggers, actions } = automation;
  const isNamed = [...triggers.map(({ device }) => device), ...actions].some((devices) =>
    devices?.entityInfo.some((entity) => entity.localDeviceId === localDeviceId),
  );
  if (!isNamed) return automation;
  const remaining = leaveActions(actions, localDeviceId);
  if (remaining.length === 0) return undefined;
  return {
    ...automation,
    triggers: leaveTriggers(triggers, localDeviceId),
    actions: remaining,
  };
}

export const leaveActions = (actions: Automation['actions'], localDeviceId: string) =>
  actions
    .map((action) => ({ ...action, entityInfo: without(action.entityInfo, localDeviceId) }))
    .filter(({ entityInfo }) => entityInfo.length > 0);

export const leaveTriggers = (triggers: Automation['triggers'], localDeviceId: string) =>
  triggers.map((trigger) => {
    const { device } = trigger;
    if (!device) return trigger;
    return { ...trigger, device: { ...device, entityInfo: without(device.entityInfo, localDeviceId) } };
  });

const without = (devices: readonly DeviceRef[], localDeviceId: string): DeviceRef[] =>
  devices.filter((device) => device.localDeviceId !== localDeviceId);
