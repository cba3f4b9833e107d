const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];
const clocks = new Map<string, Intl.DateTimeFormat>();

/** What the clocks of a time zone show; Monday is 1. */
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

/** Milliseconds by which the clocks of a time zone are ahead of UTC. */
function utcOffset(time: number, timeZone: string): number {
  const [here, there] = ['UTC', timeZone].map((zone) => {
    const { day, hour, minute } = readClock(time, zone);
    return day * DAY + (hour * 60 + minute) * MINUTE;
  });
  const ahead = there! - here!;
  // Monday there may be Sunday here, which has a higher number.
  return ahead - Math.round(ahead / (7 * DAY)) * 7 * DAY;
}

/**
 * Whether it is that time of the day. Each day has it once, as devices see it: also where the clocks leave it out, or
 * show it twice.
 */
export function isTimeOfDay(time: number, hour: number, minute: number, timeZone: string): boolean {
  const offset = (at: number) => utcOffset(at, timeZone);
  const midnight = Math.floor((time + offset(time)) / DAY) * DAY;
  const onItsClock = midnight + (hour * 60 + minute) * MINUTE;
  return time === onItsClock - offset(onItsClock - offset(onItsClock));
}
