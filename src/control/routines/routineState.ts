import { isConnected } from '#/communication/connections/findLink';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceList } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { getRoutineById, getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { refreshFreeSlots } from './freeSlots';
import { deleteSlot, listSlots, putRoutine, replaceRoutine } from './slotCommands';
import { findTask } from './slotPuts';
import { queueSlot } from './slotQueue';

/** The app may be closed before a device that takes longer has answered: only the queue outlasts it. */
const PATIENCE_MS = 1000;

/** The set-up devices that the routines name, each once. */
function findDevices(...routines: Routine[]): DeviceRecord[] {
  const named = new Set(routines.flatMap(({ tasks }) => tasks.flatMap(({ devices }) => devices)));
  return getDeviceList(getState()).filter(({ localDeviceId }) => named.has(localDeviceId));
}

async function refresh({ localDeviceId }: DeviceRecord): Promise<void> {
  await listSlots(localDeviceId);
  refreshFreeSlots(localDeviceId);
}

/** Tries it on every device at once; those that do not take it learn of the change later. */
function onEach(devices: DeviceRecord[], id: number, change: (device: DeviceRecord) => Promise<void>): void {
  const read = () => getRoutineById(id)(getState());
  const stored = read();
  for (const device of devices) {
    const queue = () => queueSlot(device.localDeviceId, id);
    const queueIfChanged = () => {
      if (read() !== stored) queue();
    };
    if (!isConnected(device.localDeviceId)) {
      queue();
      continue;
    }
    const waiting = setTimeout(queue, PATIENCE_MS);
    change(device)
      .finally(() => clearTimeout(waiting))
      // A change made meanwhile may have reached the device before this one did.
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

export const routineState = {
  addRoutineToDevice,
  deleteRoutineFromDevice,
  addRoutineToAllDevices(routine: Routine, effects: readonly Effect[]): void {
    onEach(findDevices(routine), routine.id, async (device) => {
      const task = findTask(routine, device);
      if (task) await addRoutineToDevice(routine, task, device, effects);
    });
  },
  deleteRoutineFromAllDevices(routine: Routine): void {
    onEach(findDevices(routine), routine.id, (device) => deleteRoutineFromDevice(routine.id, device));
  },
  /** Store the new routine first: devices that learn of it later get what the store holds. */
  updateRoutineOnAllDevices(before: Routine, after: Routine): void {
    onEach(findDevices(before, after), after.id, (device) => replaceOnDevice(after, device));
  },
  /** Devices keep the script of a scene beside the routine that plays it, and have to be told a new one. */
  updateSceneOnAllDevices(sceneId: number): void {
    for (const routine of getRoutines(getState()).filter(({ isEnabled }) => isEnabled)) {
      const tasks = routine.tasks.filter((task) => plays(sceneId, task));
      onEach(findDevices({ ...routine, tasks }), routine.id, (device) => replaceOnDevice(routine, device));
    }
  },
  async fetchRoutineInfoList(localDeviceId: string): Promise<void> {
    const isSetUp = getDeviceList(getState()).some((device) => device.localDeviceId === localDeviceId);
    if (isSetUp && isConnected(localDeviceId)) await listSlots(localDeviceId);
  },
};

/** What screens do with the routines on the devices. */
export const useRoutineState = () => routineState;
