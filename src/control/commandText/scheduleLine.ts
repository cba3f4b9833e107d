import { homeTime } from '#/core/homeTime';
import { getUtcOffset } from '#/platform/timeZone';

/** When a routine runs. The app itself makes only weekly ones; others may come from the cloud. */
export interface RoutineTime {
  type: string;
  /** 1 is Monday, 7 is Sunday. */
  dayOfWeek: readonly number[];
  hour: number;
  minute: number;
  /** Epoch milliseconds, of a routine that begins on a date. */
  startDate?: number;
  /** Takes the place of the day of the month. */
  dayValueWithInterval?: string;
  /** Where it is that time; the phone's own zone if absent. */
  timeZone?: string;
}

const MINUTES_IN_A_DAY = 1440;

/** Counts down from the moment at which the device stores it. */
export const timerLine = ({ duration }: { duration: number }): string => `R ${duration / 1000}`;

/** For devices that keep the time of the home. */
export function localTimeLine(time: RoutineTime): string | undefined {
  const isDaily = time.type === 'FIXED_TIME' && time.dayOfWeek.length === 7;
  return line(time, time.hour, time.minute, isDaily ? '*' : daysText(time.dayOfWeek));
}

/** For devices that keep UTC: the same moment may lie on the day before or after. */
export function utcLine(
  time: RoutineTime,
  utcOffset = getUtcOffset(time.timeZone, homeTime()),
): string | undefined {
  const minutes = time.hour * 60 + time.minute - utcOffset;
  const dayShift = Math.floor(minutes / MINUTES_IN_A_DAY);
  const ofDay = minutes - dayShift * MINUTES_IN_A_DAY;
  return line(time, Math.floor(ofDay / 60), ofDay % 60, daysText(time.dayOfWeek, dayShift));
}

/** Devices count the days from 0, Monday; the order stays the record's. */
const daysText = (days: readonly number[], shift = 0): string =>
  days.map((day) => (day + 6 + shift) % 7).join(',');

function line(time: RoutineTime, hour: number, minute: number, days: string): string | undefined {
  if (time.type === 'FIXED_TIME') return `C ${minute} ${hour} * * ${days}`;
  if (time.type !== 'START_TIME') return undefined;
  const start = Math.round((time.startDate ?? 0) / 1000);
  const fields = [`Cd ${start} 0`, minute, hour, time.dayValueWithInterval ?? '*', '*'];
  // An interval brings a field for the days of its own.
  if (days || time.dayValueWithInterval) fields.push(days || '*');
  return fields.join(' ');
}
