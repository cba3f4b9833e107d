import { AutomationService } from '#/communication/cloud/api/automationService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceGroupActions, getDeviceGroupsForDeviceId } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import { type DeviceRecord, deviceActions, removeDeviceSignal } from '#/devices/devicesSlice';
import { getRoomForDevice, roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { sendReset } from './deviceOperations';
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

const leaveTasks = (tasks: ScheduleTask[], localDeviceId: string): ScheduleTask[] =>
  tasks.map((task) => {
    if (!task.devices.includes(localDeviceId)) return task;
    const devices = task.devices.filter((id) => id !== localDeviceId);
    return { ...task, devices, name: nameOfTask({ ...task, devices }) };
  });

/** One after the other: each save sends the whole list. */
async function leaveAutomations({ localDeviceId, name }: DeviceRecord): Promise<void> {
  const token = getAccountToken(getState());
  for (const { id } of getAutomations(getState())) {
    const automations = getAutomations(getState());
    const automation = automations.find((other) => other.id === id);
    const changed = automation && leaveAutomation(automation, localDeviceId);
    if (!changed || changed === automation) continue;
    const isEmpty = changed.actions.length === 0;
    const list = isEmpty
      ? automations.filter((other) => other !== automation)
      : automations.map((other) => (other === automation ? changed : other));
    try {
      await AutomationService.saveAutomation(token, { automations: list });
      dispatch(
        isEmpty ? automationActions.deleteAutomation(id) : automationActions.updateAutomation(changed),
      );
    } catch {
      logger.log(
        TAG,
        `After ${name} removed, ${automation.name} could not ${isEmpty ? 'removed' : 'updated'}`,
      );
    }
  }
}

/** The automation itself when it does not name the device. A trigger stays even without devices. */
function leaveAutomation(automation: Automation, localDeviceId: string): Automation {
  const { triggers, actions } = automation;
  const isNamed = [...triggers.map(({ device }) => device), ...actions].some((devices) =>
    devices?.entityInfo.some((entity) => entity.localDeviceId === localDeviceId),
  );
  if (!isNamed) return automation;
  return {
    ...automation,
    triggers: triggers.map((trigger) =>
      trigger.device
        ? {
            ...trigger,
            device: { ...trigger.device, entityInfo: without(trigger.device.entityInfo, localDeviceId) },
          }
        : trigger,
    ),
    actions: actions
      .map((action) => ({ ...action, entityInfo: without(action.entityInfo, localDeviceId) }))
      .filter(({ entityInfo }) => entityInfo.length > 0),
  };
}

const without = (devices: readonly DeviceRef[], localDeviceId: string): DeviceRef[] =>
  devices.filter((device) => device.localDeviceId !== localDeviceId);
