const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];
const clocks = new Map<string, Intl.DateTimeFormat>();

/** Monday is day 1, and Sunday is day 7. */
export function readClock(time: number, timeZone: string): { day: number; hour: number; minute: number } {
  let clock = clocks.get(timeZone);
  if (!clock) {
    const options = { weekday: 'short', hour: 'numeric', minute: 'numeric', hourCycle: 'h23' } as const;
    clock = new Intl.DateTimeFormat('en-US', { ...options, timeZone });
    clocks.set(timeZone, clock);
  }
  const parts = Object.fromEntries(clock.formatToParts(time).map(({ type, value }) => [type, value]));
  return {
    day: DAYS.indexOf(parts.weekday ?? '') + 1,
    hour: Number(parts.hour),
    minute: Number(parts.minute),
  };
}

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;

/** Returns how far a time zone is ahead of UTC, in milliseconds. */
function utcOffset(time: number, timeZone: string): number {
  const [here, there] = ['UTC', timeZone].map((zone) => {
    const { day, hour, minute } = readClock(time, zone);
    return day * DAY + (hour * 60 + minute) * MINUTE;
  });
  const ahead = there! - here!;
  // The weekdays can be in different weeks, such as Monday (1) in the time zone and Sunday (7) in UTC.
  return ahead - Math.round(ahead / (7 * DAY)) * 7 * DAY;
}

/**
 * Whether it is this time of day in the time zone. As on devices, each time of day occurs exactly once a day, even if
 * the clocks skip it or show it twice.
 */
export function isTimeOfDay(time: number, hour: number, minute: number, timeZone: string): boolean {
  const offset = (at: number) => utcOffset(at, timeZone);
  const midnight = Math.floor((time + offset(time)) / DAY) * DAY;
  const localTime = midnight + (hour * 60 + minute) * MINUTE;
  return time === localTime - offset(localTime - offset(localTime));
}
