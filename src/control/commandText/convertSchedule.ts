import { ownEntry } from '#/core/ownEntry';
import type { Effect } from '#/devices/effects/effect';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { LoggingScope, logConversion } from './conversionLog';
import { type RoutineTime, routineLine, timerLine } from './scheduleLine';
import {
  type ConvertibleTask,
  fishFeederText,
  newerLampText,
  olderLampText,
  purifierText,
  type TaskText,
  vacuumText,
} from './taskText';

interface Converter {
  name: string;
  taskText: TaskText;
  clock: 'utc' | 'local';
}

const olderLamp: Converter = { name: 'lamp', taskText: olderLampText, clock: 'utc' };
const newerLamp: Converter = { name: 'lamp', taskText: newerLampText, clock: 'local' };

/**
 * The converters by device type, or null for devices without routines. Lamps are missing, because their converter
 * depends on their board. Unknown devices are treated like lamps with an older board.
 */
const converters: Record<string, Converter | null> = {
  [DeviceTypes.ZR2]: { name: 'zr2', taskText: vacuumText, clock: 'utc' },
  [DeviceTypes.PQ3]: { name: 'air puvra', taskText: purifierText, clock: 'local' },
  fishFeeder: { name: 'fish feeder', taskText: fishFeederText, clock: 'local' },
  drinu: null,
};

function findConverter(deviceType: string, revision: string): Converter | null {
  const own = ownEntry(converters, deviceType);
  if (own !== undefined) return own;
  return deviceType === DeviceTypes.LIGHT && Number.parseInt(revision, 10) > 1 ? newerLamp : olderLamp;
}

/** Whether the device's clock runs in UTC. The clocks of other devices run in local time. */
export const keepsUtc = (deviceType = 'light', revision = '1'): boolean =>
  findConverter(deviceType, revision)?.clock === 'utc';

function convert(
  line: (converter: Converter) => string | undefined,
  task: ConvertibleTask,
  effects: readonly Effect[],
  deviceType: string,
  revision: string,
): string {
  const converter = findConverter(deviceType, revision);
  if (!converter) return '';
  logConversion(LoggingScope.LIBRARY, `convert ${converter.name} task to command called`);
  const schedule = line(converter);
  const text = converter.taskText(task, effects);
  return schedule === undefined ? text : `${schedule};${text}`;
}

/** Converts a routine to a script. The device stores the script, and runs the routine without the app. */
export const convertRoutineToCommand = (
  routine: RoutineTime,
  task: ConvertibleTask,
  effects: readonly Effect[],
  deviceType = 'light',
  revision = '1',
): string => convert(({ clock }) => routineLine(routine, clock), task, effects, deviceType, revision);

/** Converts a timer to a script, which the device runs without the app. */
export const convertTimerToCommand = (
  timer: { duration: number },
  task: ConvertibleTask,
  effects: readonly Effect[],
  deviceType = 'light',
  revision = '1',
): string => convert(() => timerLine(timer), task, effects, deviceType, revision);
