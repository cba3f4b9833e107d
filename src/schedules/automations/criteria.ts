import { isDeepEqual } from '#/core/isDeepEqual';
import { DEFAULT_TIME_ZONE } from '#/devices/defaults';
import type { AutomationCriterion, AutomationDevices } from '#/devices/schedules/automation';
import { getHomeTimeZone } from '#/devices/timeZones/getHomeTimeZone';
import type { Position } from '#/platform/location';
import { getTimeZone } from '#/platform/timeZone';

export const CriterionTypes = { TIMER: 'timer', SUN: 'sun', DEVICE: 'device' } as const;
export type CriterionType = (typeof CriterionTypes)[keyof typeof CriterionTypes];

export interface Clock {
  hour: number;
  minute: number;
}

/** The form values of a trigger or condition, without its devices. */
export interface CriterionValues extends Position {
  type?: CriterionType;
  name: string;
  timerDays: number[];
  sunDays: number[];
  clocks: readonly Clock[];
  /** The time before or after sunrise or sunset, in minutes. */
  delay: number;
  shift?: 'after' | 'before';
  event?: 'sunSet' | 'sunRise';
}

/** Converts between the form's times and the stored ones, which differ between triggers and conditions. */
export interface TimeFormat<Times> {
  defaultTimes: readonly Clock[];
  read(times: Times): Clock[];
  write(clocks: readonly Clock[]): Times;
  /** Whether the minutes before or after sunrise and sunset can be set, and not only "before" or "after". */
  hasDelay: boolean;
}

const DEFAULT_DELAY = 5;
/** The default position, in the country where most users live. It also means that no position has been set yet. */
const DEFAULT_POSITION = { latitude: 53, longitude: 10 };

export function readCriterion<Times>(
  criterion: AutomationCriterion<Times> | undefined,
  format: TimeFormat<Times>,
): CriterionValues {
  const { timer, sun, device } = criterion ?? {};
  const event = sun?.sunSet ?? sun?.sunRise;
  const { latitude, longitude } = sun ?? DEFAULT_POSITION;
  const minutes = Math.abs(Number.parseInt(event?.offset ?? '', 10));
  return {
    type: (sun && CriterionTypes.SUN) ?? (timer && CriterionTypes.TIMER) ?? (device && CriterionTypes.DEVICE),
    name: criterion?.name ?? '',
    timerDays: timer?.dayOfWeek ?? [],
    sunDays: event?.dayOfWeek ?? [],
    clocks: timer ? format.read(timer) : format.defaultTimes,
    delay: Number.isNaN(minutes) ? DEFAULT_DELAY : minutes,
    shift: event && (event.offset?.startsWith('-') ? 'before' : 'after'),
    event: sun && (sun.sunSet ? 'sunSet' : 'sunRise'),
    latitude,
    longitude,
  };
}

export function isComplete(values: CriterionValues, { hasDevices }: { hasDevices: boolean }): boolean {
  const { type, shift, event, sunDays, timerDays } = values;
  if (type === CriterionTypes.SUN) return Boolean(shift && event) && sunDays.length > 0;
  return type === CriterionTypes.TIMER ? timerDays.length > 0 : type === CriterionTypes.DEVICE && hasDevices;
}

export const hasDefaultPosition = ({ latitude, longitude }: Position): boolean =>
  latitude === DEFAULT_POSITION.latitude && longitude === DEFAULT_POSITION.longitude;

/**
 * Returns the time zone to store with a trigger or condition:
 * - An unchanged time keeps its time zone, and so does an unchanged position for sunrise or sunset.
 * - A new time is in the home's time zone, even if the user is travelling.
 * - A new position is in the phone's time zone.
 */
export function findTimeZone<Times>(
  criterion: AutomationCriterion<Times> | undefined,
  values: CriterionValues,
  format: TimeFormat<Times>,
): string {
  const { type, latitude, longitude } = values;
  const before = readCriterion(criterion, format);
  if (type === CriterionTypes.SUN) {
    const isKept = latitude === before.latitude && longitude === before.longitude;
    if (isKept && criterion?.sun) return criterion.sun.timeZone;
    return hasDefaultPosition(values) ? getHomeTimeZone() : getTimeZone() || DEFAULT_TIME_ZONE;
  }
  const known = criterion?.timer?.timeZone;
  return known && isDeepEqual(before.clocks, values.clocks) ? known : getHomeTimeZone();
}

/** Returns the triggers or conditions to store. If they depend on devices, there is one for each type of device. */
export function buildCriteria<Times>(
  values: CriterionValues,
  devices: readonly AutomationDevices[],
  timeZone: string,
  format: TimeFormat<Times>,
): AutomationCriterion<Times>[] {
  const { type, name, timerDays, sunDays, clocks, delay, shift, event, latitude, longitude } = values;
  if (type === CriterionTypes.DEVICE) return devices.map((device) => ({ name, device }));
  if (type === CriterionTypes.TIMER)
    return [{ name, timer: { dayOfWeek: timerDays, ...format.write(clocks), timeZone } }];
  const offset = `${shift === 'before' ? '-' : '+'}${format.hasDelay ? delay : ''}`;
  const shifted = { offset, dayOfWeek: sunDays };
  const position = { latitude, longitude, timeZone };
  return [
    { name, sun: event === 'sunSet' ? { ...position, sunSet: shifted } : { ...position, sunRise: shifted } },
  ];
}
