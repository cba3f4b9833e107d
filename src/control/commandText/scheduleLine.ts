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
  /** How many minutes the device's clock is behind the home's time. By default, the clock is right. */
  clockLag?: number;
}

const MINUTES_IN_A_DAY = 1440;

/** Returns the schedule line of a timer, which begins to count down when the device stores it. */
export const timerLine = ({ duration }: { duration: number }): string => `R ${duration / 1000}`;

/**
 * Returns the schedule line of a routine in the time of the device's clock, which may shift the weekdays by one. For
 * every day, clocks in local time get a star, and clocks in UTC a list of all weekdays.
 */
export function routineLine(time: RoutineTime, clock: 'utc' | 'local'): string | undefined {
  const { type, dayOfWeek, clockLag = 0 } = time;
  const minutes = time.hour * 60 + time.minute - clockLag;
  const dayShift = Math.floor(minutes / MINUTES_IN_A_DAY);
  const ofDay = minutes - dayShift * MINUTES_IN_A_DAY;
  const [hour, minute] = [Math.floor(ofDay / 60), ofDay % 60];
  // In schedule lines, the days count from 0 (Monday) to 6.
  const days = dayOfWeek.map((day) => (day + 6 + dayShift) % 7).join(',');
  if (type === 'FIXED_TIME')
    return `C ${minute} ${hour} * * ${clock === 'local' && dayOfWeek.length === 7 ? '*' : days}`;
  if (type !== 'START_TIME') return undefined;
  const start = Math.round((time.startDate ?? 0) / 1000);
  const fields = [`Cd ${start} 0`, minute, hour, time.dayValueWithInterval ?? '*', '*'];
  // The last field is for the weekdays. It is only left out if the routine has neither weekdays nor an interval.
  if (days || time.dayValueWithInterval) fields.push(days || '*');
  return fields.join(' ');
}
