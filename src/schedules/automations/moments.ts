import { sameData } from '#/core/sameData';
import type { AutomationDevices, AutomationMoment } from '#/devices/schedules/automation';

export const MomentTypes = { TIMER: 'timer', SUN: 'sun', DEVICE: 'device' } as const;
export type MomentType = (typeof MomentTypes)[keyof typeof MomentTypes];

export interface Clock {
  hour: number;
  minute: number;
}

/** What an editor of a trigger or condition holds, its devices aside. */
export interface MomentValues {
  type?: MomentType;
  name: string;
  timerDays: number[];
  sunDays: number[];
  clocks: readonly Clock[];
  /** Minutes. */
  delay: number;
  shift?: 'after' | 'before';
  event?: 'sunSet' | 'sunRise';
  latitude: number;
  longitude: number;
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
/** Near the middle of the country where most users live. */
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
    shift: event && (event.offset.startsWith('-') ? 'before' : 'after'),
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

/** Where the moment is: a journey moves none, but for a time, or a place, that was chosen on it. */
export function findTimeZone<Times>(
  moment: AutomationMoment<Times> | undefined,
  values: MomentValues,
  format: TimeFormat<Times>,
  here: string,
): string {
  const { clocks, latitude, longitude } = readMoment(moment, format);
  const isKept =
    values.type === MomentTypes.SUN
      ? latitude === values.latitude && longitude === values.longitude
      : sameData(clocks, values.clocks);
  const before = values.type === MomentTypes.SUN ? moment?.sun : moment?.timer;
  return (isKept && before?.timeZone) || here;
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
