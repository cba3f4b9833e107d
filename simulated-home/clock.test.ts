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

it('a clock ticks every minute, also in the time by which it is advanced', () => {
  const clock = new HomeClock();
  onTestFinished(() => clock.stop());
  const onMinute = vi.fn();
  clock.everyMinute(onMinute);

  vi.advanceTimersByTime(3 * MINUTE);
  expect(onMinute).toHaveBeenCalledTimes(3);

  clock.advance(2 * MINUTE);
  expect(onMinute).toHaveBeenCalledTimes(3 + 2);
});

it('a clock that ticks only when advanced ignores the minutes that pass', () => {
  const clock = new HomeClock({ ticksOnlyWhenAdvanced: true });
  onTestFinished(() => clock.stop());
  const onMinute = vi.fn();
  clock.everyMinute(onMinute);

  vi.advanceTimersByTime(3 * MINUTE);
  expect(onMinute).not.toHaveBeenCalled();

  clock.advance(2 * MINUTE);
  expect(onMinute).toHaveBeenCalledTimes(2);
});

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
