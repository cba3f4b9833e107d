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

/** Whether this app knows what tasks say to such devices; a newer one may know more. */
export const knowsTasksFor = ({ productId }: DeviceRecord): boolean =>
  isScheduled(getDeviceTypeId(productId));

/** The device's type, if the task says anything to such devices: a room may hold others too. */
const getAddressedType = (task: ScheduleTask, type: string | undefined): DeviceTypes | undefined =>
  isScheduled(type) && task[taskParts[type]] ? type : undefined;

/** What a routine has a device do: its first task with words for it. */
export const findTask = (
  { tasks }: { tasks: readonly ScheduleTask[] },
  { localDeviceId, productId }: DeviceRecord,
): ScheduleTask | undefined =>
  tasks.find(
    (task) => task.devices.includes(localDeviceId) && getAddressedType(task, getDeviceTypeId(productId)),
  );

/** A scene that was removed leaves the rest of its task: the lamp shines, the purifier runs for its time. */
function withoutGoneScene(task: ScheduleTask, effects: readonly Effect[]): ScheduleTask {
  const keep = <T extends { sceneId: number }>(part: T | undefined) =>
    part && effects.every(({ id }) => id !== part.sceneId) ? { ...part, sceneId: 0 } : part;
  return { ...task, lampTask: keep(task.lampTask), airPuvraTask: keep(task.airPuvraTask) };
}

/** The command that stores a routine; nothing for a device that the task has no words for. */
export function getRoutinePut(
  routine: Routine & Pick<RoutineTime, 'timeZone'>,
  stored: ScheduleTask,
  device: Target,
  effects: readonly Effect[],
) {
  const type = getAddressedType(stored, getDeviceTypeId(device.productId));
  if (!type) return undefined;
  const task = withoutGoneScene(stored, effects);
  const scenes = { light: task.lampTask?.sceneId, airpurifier: task.airPuvraTask?.sceneId };
  return {
    action: CommandRoutineAction.PUT,
    id: String(routine.id),
    scene: type === DeviceTypes.ZR2 ? '' : String(scenes[type] || 0),
    commands: convertRoutineToCommand(routine, task, effects, type, device.hardwareRevision),
  };
}

/** The same for a timer, which names no scene where a routine says "0". */
export function getTimerPut(
  timer: Timer,
  stored: ScheduleTask,
  device: Target | undefined,
  effects: readonly Effect[],
) {
  const type = getAddressedType(stored, getDeviceTypeId(device?.productId) ?? DeviceTypes.LIGHT);
  if (!type) return undefined;
  const task = withoutGoneScene(stored, effects);
  return {
    action: CommandRoutineAction.PUT,
    id: String(timer.id),
    scene: type === DeviceTypes.LIGHT ? String(task.lampTask?.sceneId || '') : '',
    commands: convertTimerToCommand(timer, task, effects, type, device?.hardwareRevision),
  };
}
