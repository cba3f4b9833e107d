import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { HomeClock } from './clock.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it.each([
  ['every minute', { options: {}, minutes: 5 }],
  [
    'only the last two if it ticks only when advanced',
    { options: { ticksOnlyWhenAdvanced: true }, minutes: 2 },
  ],
])(
  'a clock that runs for three minutes, and is then advanced by two, counts %s',
  (_, { options, minutes }) => {
    const clock = new HomeClock(options);
    onTestFinished(() => clock.stop());
    const onMinute = vi.fn();
    clock.everyMinute(onMinute);

    vi.advanceTimersByTime(3 * MINUTE);
    clock.advance(2 * MINUTE);

    expect(onMinute).toHaveBeenCalledTimes(minutes);
  },
);

it('alarms that the machine slept through ring soon after it wakes up, each at its own time', () => {
  const clock = new HomeClock();
  onTestFinished(() => clock.stop());
  const start = clock.now();
  const hoursSinceStart: number[] = [];
  const ringEachHour = () => {
    hoursSinceStart.push((clock.now() - start) / HOUR);
    clock.after(HOUR, ringEachHour);
  };
  clock.after(HOUR, ringEachHour);

  vi.setSystemTime(start + 2.5 * HOUR); // during a sleep, the time goes on but timers stop
  vi.advanceTimersByTime(1000); // missed alarms ring within a second

  expect(hoursSinceStart).toEqual([1, 2]); // not 2.5, the time when they ring
});
