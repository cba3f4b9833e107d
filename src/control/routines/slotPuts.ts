import { CommandRoutineAction } from '#/communication/messages/commands';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { Timer } from '#/devices/schedules/timersSlice';
import { convertRoutineToCommand, convertTimerToCommand } from '../commandText/convertSchedule';
import type { RoutineTime } from '../commandText/scheduleLine';

const taskParts = {
  [DeviceTypes.LIGHT]: 'lampTask',
  [DeviceTypes.ZR2]: 'vacuumCleanerTask',
  [DeviceTypes.PQ3]: 'airPuvraTask',
} as const;

type Target = Pick<DeviceRecord, 'productId' | 'hardwareRevision'>;

const isScheduled = (type: string | undefined): type is DeviceTypes =>
  type !== undefined && Object.hasOwn(taskParts, type);

/** Whether this app has tasks for this type of device. Newer apps may support more types. */
export const hasTasksFor = ({ productId }: DeviceRecord): boolean => isScheduled(getDeviceTypeId(productId));

/** Returns the device type if the task has a part for it. A task for a room may also list devices of other types. */
const getAddressedType = (task: ScheduleTask, type: string | undefined): DeviceTypes | undefined =>
  isScheduled(type) && task[taskParts[type]] ? type : undefined;

/** Returns the first task of a routine that applies to the device. */
export const findTask = (
  { tasks }: { tasks: readonly ScheduleTask[] },
  { localDeviceId, productId }: DeviceRecord,
): ScheduleTask | undefined =>
  tasks.find(
    (task) => task.devices.includes(localDeviceId) && getAddressedType(task, getDeviceTypeId(productId)),
  );

/** Removes a deleted scene from a task. The lamp is still switched on, or the purifier still runs for the set time. */
function withoutDeletedScene(task: ScheduleTask, effects: readonly Effect[]): ScheduleTask {
  const clearScene = <T extends { sceneId: number }>(part: T | undefined) =>
    part && effects.every(({ id }) => id !== part.sceneId) ? { ...part, sceneId: 0 } : part;
  return { ...task, lampTask: clearScene(task.lampTask), airPuvraTask: clearScene(task.airPuvraTask) };
}

/** Returns the command that stores a routine, or undefined if the task doesn't apply to the device. */
export function getRoutinePut(
  routine: Routine & Pick<RoutineTime, 'clockLag'>,
  stored: ScheduleTask,
  device: Target,
  effects: readonly Effect[],
) {
  const type = getAddressedType(stored, getDeviceTypeId(device.productId));
  if (!type) return undefined;
  const task = withoutDeletedScene(stored, effects);
  const scenes = { light: task.lampTask?.sceneId, airpurifier: task.airPuvraTask?.sceneId };
  return {
    action: CommandRoutineAction.PUT,
    id: String(routine.id),
    scene: type === DeviceTypes.ZR2 ? '' : String(scenes[type] || 0),
    commands: convertRoutineToCommand(routine, task, effects, type, device.hardwareRevision),
  };
}

/**
 * Returns the command that stores a timer. Only lamps get a `scene`. If a lamp's timer has none, `scene` is "", not "0"
 * as in routines.
 */
export function getTimerPut(
  timer: Timer,
  stored: ScheduleTask,
  device: Target | undefined,
  effects: readonly Effect[],
) {
  const type = getAddressedType(stored, getDeviceTypeId(device?.productId) ?? DeviceTypes.LIGHT);
  if (!type) return undefined;
  const task = withoutDeletedScene(stored, effects);
  return {
    action: CommandRoutineAction.PUT,
    id: String(timer.id),
    scene: type === DeviceTypes.LIGHT ? String(task.lampTask?.sceneId || '') : '',
    commands: convertTimerToCommand(timer, task, effects, type, device?.hardwareRevision),
  };
}
