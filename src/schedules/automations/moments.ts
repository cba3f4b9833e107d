import { sameData } from '#/core/sameData';
import { DEFAULT_TIME_ZONE } from '#/devices/defaults';
import type { AutomationDevices, AutomationMoment } from '#/devices/schedules/automation';
import { getHomeTimeZone } from '#/devices/timeZones/getHomeTimeZone';
import type { Position } from '#/platform/location';
import { getTimeZone } from '#/platform/timeZone';

export const MomentTypes = { TIMER: 'timer', SUN: 'sun', DEVICE: 'device' } as const;
export type MomentType = (typeof MomentTypes)[keyof typeof MomentTypes];

export interface Clock {
  hour: number;
  minute: number;
}

/** What an editor of a trigger or condition holds, its devices aside. */
export interface MomentValues extends Position {
  type?: MomentType;
  name: string;
  timerDays: number[];
  sunDays: number[];
  clocks: readonly Clock[];
  /** Minutes. */
  delay: number;
  shift?: 'after' | 'before';
  event?: 'sunSet' | 'sunRise';
}

/** How a trigger and a condition say when. */
export interface TimeFormat<Times> {
  /** What a new one starts with. */
  usual: readonly Clock[];
  read(times: Times): Clock[];
  write(clocks: readonly Clock[]): Times;
  /** Whether the sun's events can be shifted by minutes; else there is only before and after. */
  hasDelay: boolean;
}

const USUAL_DELAY = 5;
/** In the country where most users live. */
const USUAL_POSITION = { latitude: 53, longitude: 10 };

export function readMoment<Times>(
  moment: AutomationMoment<Times> | undefined,
  format: TimeFormat<Times>,
): MomentValues {
  const { timer, sun, device } = moment ?? {};
  const event = sun?.sunSet ?? sun?.sunRise;
  const { latitude, longitude } = sun ?? USUAL_POSITION;
  const minutes = Math.abs(Number.parseInt(event?.offset ?? '', 10));
  return {
    type: (sun && MomentTypes.SUN) ?? (timer && MomentTypes.TIMER) ?? (device && MomentTypes.DEVICE),
    name: moment?.name ?? '',
    timerDays: timer?.dayOfWeek ?? [],
    sunDays: event?.dayOfWeek ?? [],
    clocks: timer ? format.read(timer) : format.usual,
    delay: Number.isNaN(minutes) ? USUAL_DELAY : minutes,
    shift: event && (event.offset?.startsWith('-') ? 'before' : 'after'),
    event: sun && (sun.sunSet ? 'sunSet' : 'sunRise'),
    latitude,
    longitude,
  };
}

export function isComplete(values: MomentValues, hasDevices: boolean): boolean {
  const { type, shift, event, sunDays, timerDays } = values;
  if (type === MomentTypes.SUN) return Boolean(shift && event) && sunDays.length > 0;
  return type === MomentTypes.TIMER ? timerDays.length > 0 : type === MomentTypes.DEVICE && hasDevices;
}

/** Whether nobody has said yet where the sun is to rise. */
export const isWithoutPlace = ({ latitude, longitude }: Position): boolean =>
  latitude === USUAL_POSITION.latitude && longitude === USUAL_POSITION.longitude;

/**
 * By whose clock the moment goes. Its own stays as long as its time, or place, does. A new time is one of the
 * home, from a journey too; a new place is where the phone is.
 */
export function findTimeZone<Times>(
  moment: AutomationMoment<Times> | undefined,
  values: MomentValues,
  format: TimeFormat<Times>,
): string {
  const { type, latitude, longitude } = values;
  const before = readMoment(moment, format);
  if (type === MomentTypes.SUN) {
    const isKept = latitude === before.latitude && longitude === before.longitude;
    if (isKept && moment?.sun) return moment.sun.timeZone;
    return isWithoutPlace(values) ? getHomeTimeZone() : getTimeZone() || DEFAULT_TIME_ZONE;
  }
  const known = moment?.timer?.timeZone;
  return known && sameData(before.clocks, values.clocks) ? known : getHomeTimeZone({ known });
}

/** The records to store: one, or one for each kind of device. */
export function buildMoments<Times>(
  values: MomentValues,
  devices: readonly AutomationDevices[],
  timeZone: string,
  format: TimeFormat<Times>,
): AutomationMoment<Times>[] {
  const { type, name, timerDays, sunDays, clocks, delay, shift, event, latitude, longitude } = values;
  if (type === MomentTypes.DEVICE) return devices.map((device) => ({ name, device }));
  if (type === MomentTypes.TIMER)
    return [{ name, timer: { dayOfWeek: timerDays, ...format.write(clocks), timeZone } }];
  const offset = `${shift === 'before' ? '-' : '+'}${format.hasDelay ? delay : ''}`;
  const shifted = { offset, dayOfWeek: sunDays };
  const position = { latitude, longitude, timeZone };
  return [
    { name, sun: event === 'sunSet' ? { ...position, sunSet: shifted } : { ...position, sunRise: shifted } },
  ];
}
