import { cloudTime } from '#/core/cloudTime';
import { getUtcOffset } from '#/platform/timeZone';

/** When a routine runs. This app only creates weekly routines, but the cloud may send other types. */
export interface RoutineTime {
  type: string;
  /** 1 is Monday, 7 is Sunday. */
  dayOfWeek: readonly number[];
  hour: number;
  minute: number;
  /** The date on which the routine begins, in epoch milliseconds. Missing for weekly routines. */
  startDate?: number;
  /** The cron field that replaces the day of the month, for example for every third day. */
  dayValueWithInterval?: string;
  /** The time zone of the hour and minute. By default, the phone's own zone. */
  timeZone?: string;
}

const MINUTES_IN_A_DAY = 1440;

/** Returns the schedule line of a timer, which begins to count down when the device stores it. */
export const timerLine = ({ duration }: { duration: number }): string => `R ${duration / 1000}`;

/** Returns the schedule line of a routine for devices whose clock runs in the home's local time. */
export function localTimeLine(time: RoutineTime): string | undefined {
  const isDaily = time.type === 'FIXED_TIME' && time.dayOfWeek.length === 7;
  return line(time, time.hour, time.minute, isDaily ? '*' : daysText(time.dayOfWeek));
}

/** Returns the schedule line of a routine for devices whose clock runs in UTC. This may shift the weekdays by one. */
export function utcLine(
  time: RoutineTime,
  utcOffset = getUtcOffset(time.timeZone, cloudTime()),
): string | undefined {
  const minutes = time.hour * 60 + time.minute - utcOffset;
  const dayShift = Math.floor(minutes / MINUTES_IN_A_DAY);
  const ofDay = minutes - dayShift * MINUTES_IN_A_DAY;
  return line(time, Math.floor(ofDay / 60), ofDay % 60, daysText(time.dayOfWeek, dayShift));
}

/** Converts days to the devices' numbers, from 0 (Monday) to 6, and keeps their order. */
const daysText = (days: readonly number[], shift = 0): string =>
  days.map((day) => (day + 6 + shift) % 7).join(',');

function line(time: RoutineTime, hour: number, minute: number, days: string): string | undefined {
  if (time.type === 'FIXED_TIME') return `C ${minute} ${hour} * * ${days}`;
  if (time.type !== 'START_TIME') return undefined;
  const start = Math.round((time.startDate ?? 0) / 1000);
  const fields = [`Cd ${start} 0`, minute, hour, time.dayValueWithInterval ?? '*', '*'];
  // The last field is for the weekdays. It is only left out if the routine has neither weekdays nor an interval.
  if (days || time.dayValueWithInterval) fields.push(days || '*');
  return fields.join(' ');
}
