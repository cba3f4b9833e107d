import type { AutomationCondition, TimeOfDay } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { isIn } from './automations.ts';
import { sunTimes } from './weather.ts';
import { readClock } from './zoneClock.ts';

/** Whether a condition lets its automation run at this time; all of its devices must be in the state. */
export function isMet(
  { timer, sun, device }: AutomationCondition,
  time: number,
  stateOf: (deviceId: string) => DeviceState | undefined,
): boolean {
  if (timer) return isInWindow(timer, time);
  if (sun) return isOnSideOfSun(sun, time);
  return (device?.entityInfo ?? []).every(({ localDeviceId }) => {
    const state = stateOf(localDeviceId);
    return state !== undefined && isIn(device!, state);
  });
}

const minuteOf = ({ hour, minute }: TimeOfDay) => Number(hour) * 60 + Number(minute);

/** A window over midnight belongs to the day on which it begins. */
function isInWindow(timer: NonNullable<AutomationCondition['timer']>, time: number): boolean {
  const { day, hour, minute } = readClock(time, timer.timeZone);
  const now = hour * 60 + minute;
  const [start, end] = [minuteOf(timer.after), minuteOf(timer.before)];
  const isToday = timer.dayOfWeek.includes(day);
  if (start < end) return isToday && start <= now && now < end;
  return now >= start ? isToday : now < end && timer.dayOfWeek.includes(day === 1 ? 7 : day - 1);
}

/** Before or after the sun's event of the same day, so that the night ends one day and begins another. */
function isOnSideOfSun(sun: NonNullable<AutomationCondition['sun']>, time: number): boolean {
  const event = sun.sunRise ?? sun.sunSet;
  const times = sunTimes(sun, time);
  if (!event || !times || !event.dayOfWeek.includes(readClock(time, sun.timeZone).day)) return false;
  const isAfter = time >= (sun.sunRise ? times.sunrise : times.sunset);
  return isAfter !== event.offset.startsWith('-');
}
