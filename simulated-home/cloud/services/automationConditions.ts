import type { AutomationCondition, TimeOfDay } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { isInState } from './automations.ts';
import { sunTimes } from './weather.ts';
import { readClock } from './zoneClock.ts';

/** A condition about several devices is only met if all of them are in the required state. */
export function isMet(
  { timer, sun, device }: AutomationCondition,
  time: number,
  stateOf: (deviceId: string) => DeviceState | undefined,
): boolean {
  if (timer) return isInWindow(timer, time);
  if (sun) return isSunConditionMet(sun, time);
  return (device?.entityInfo ?? []).every(({ localDeviceId }) => {
    const state = stateOf(localDeviceId);
    return state !== undefined && isInState(device!, state);
  });
}

const minuteOf = ({ hour, minute }: TimeOfDay) => Number(hour) * 60 + Number(minute);

/** A window that includes midnight belongs to the day on which it starts. */
function isInWindow(timer: NonNullable<AutomationCondition['timer']>, time: number): boolean {
  const { day, hour, minute } = readClock(time, timer.timeZone);
  const now = hour * 60 + minute;
  const [start, end] = [minuteOf(timer.after), minuteOf(timer.before)];
  const isToday = timer.dayOfWeek.includes(day);
  if (start < end) return isToday && start <= now && now < end;
  return now >= start ? isToday : now < end && timer.dayOfWeek.includes(day === 1 ? 7 : day - 1);
}

/** Whether the time is before or after the day's sunrise or sunset, as required. "After sunset" ends at midnight. */
function isSunConditionMet(sun: NonNullable<AutomationCondition['sun']>, time: number): boolean {
  const event = sun.sunRise ?? sun.sunSet;
  const times = sunTimes(sun, time);
  if (!event || !times || !event.dayOfWeek.includes(readClock(time, sun.timeZone).day)) return false;
  const isAfter = time >= (sun.sunRise ? times.sunrise : times.sunset);
  return isAfter !== event.offset.startsWith('-');
}
