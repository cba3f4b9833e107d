import { isConnected } from '#/communication/connections/findLink';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceList } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { getRoutineById, getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { refreshFreeSlots } from './freeSlots';
import { deleteSlot, listSlots, putRoutine, replaceRoutine } from './slotCommands';
import { findTask } from './slotPuts';
import { queueUserChange } from './slotQueue';

/** How long a device may take to answer before the change is queued. Only queued changes survive a restart. */
const QUEUE_DELAY_MS = 1000;

/** Returns all devices of the routines, without duplicates. Devices that aren't fully set up are left out. */
function findDevices(...routines: Routine[]): DeviceRecord[] {
  const named = new Set(routines.flatMap(({ tasks }) => tasks.flatMap(({ devices }) => devices)));
  return getDeviceList(getState()).filter(({ localDeviceId }) => named.has(localDeviceId));
}

async function refresh({ localDeviceId }: DeviceRecord): Promise<void> {
  await listSlots(localDeviceId);
  refreshFreeSlots(localDeviceId);
}

/** Applies a change to all devices at once. If a device doesn't accept it, the routine is queued for that device. */
function applyToDevices(
  devices: DeviceRecord[],
  id: number,
  change: (device: DeviceRecord) => Promise<void>,
): void {
  const read = () => getRoutineById(id)(getState());
  const stored = read();
  for (const device of devices) {
    const queue = () => queueUserChange(device.localDeviceId, id);
    const queueIfChanged = () => {
      if (read() !== stored) queue();
    };
    if (!isConnected(device.localDeviceId)) {
      queue();
      continue;
    }
    const queueTimer = setTimeout(queue, QUEUE_DELAY_MS);
    change(device)
      .finally(() => clearTimeout(queueTimer))
      // If the routine has been changed again, the two versions may have reached the device in the wrong order.
      .then(queueIfChanged, queue);
  }
}

async function addRoutineToDevice(
  routine: Routine,
  task: ScheduleTask,
  device: DeviceRecord,
  effects: readonly Effect[],
): Promise<void> {
  await putRoutine(routine, task, device, effects);
  await refresh(device);
}

async function deleteRoutineFromDevice(id: number | string, device: DeviceRecord): Promise<void> {
  await deleteSlot(device.localDeviceId, id);
  await refresh(device);
}

async function replaceOnDevice(routine: Routine, device: DeviceRecord): Promise<void> {
  await replaceRoutine(routine, device);
  await refresh(device);
}

const plays = (sceneId: number, { lampTask, airPuvraTask }: ScheduleTask): boolean =>
  [lampTask?.sceneId, airPuvraTask?.sceneId].includes(sceneId);

export const routineCommands = {
  addRoutineToDevice,
  deleteRoutineFromDevice,
  addRoutineToAllDevices(routine: Routine, effects: readonly Effect[]): void {
    applyToDevices(findDevices(routine), routine.id, async (device) => {
      const task = findTask(routine, device);
      if (task) await addRoutineToDevice(routine, task, device, effects);
    });
  },
  deleteRoutineFromAllDevices(routine: Routine): void {
    applyToDevices(findDevices(routine), routine.id, (device) => deleteRoutineFromDevice(routine.id, device));
  },
  /** Sends a changed routine to its devices. Store it first: devices that are updated later get the stored version. */
  updateRoutineOnAllDevices(before: Routine, after: Routine): void {
    applyToDevices(findDevices(before, after), after.id, (device) => replaceOnDevice(after, device));
  },
  /**
   * Updates all routines that play a changed scene, because devices store the scene's script together with the routine.
   */
  updateSceneOnAllDevices(sceneId: number): void {
    for (const routine of getRoutines(getState()).filter(({ isEnabled }) => isEnabled)) {
      const tasks = routine.tasks.filter((task) => plays(sceneId, task));
      applyToDevices(findDevices({ ...routine, tasks }), routine.id, (device) =>
        replaceOnDevice(routine, device),
      );
    }
  },
  async fetchRoutineInfoList(localDeviceId: string): Promise<void> {
    const isSetUp = getDeviceList(getState()).some((device) => device.localDeviceId === localDeviceId);
    if (isSetUp && isConnected(localDeviceId)) await listSlots(localDeviceId);
  },
};

/** Returns the operations that screens use for routines on devices. */
export const useRoutineState = () => routineCommands;
