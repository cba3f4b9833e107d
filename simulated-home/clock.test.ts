import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { HomeClock } from './clock.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

describe('a clock that runs for three minutes, and is then advanced by two', () => {
  it('counts every minute', () => {
    const clock = new HomeClock();
    onTestFinished(() => clock.stop());
    const onMinute = vi.fn();
    clock.everyMinute(onMinute);

    vi.advanceTimersByTime(3 * MINUTE);
    clock.advance(2 * MINUTE);

    expect(onMinute).toHaveBeenCalledTimes(5);
  });

  it('counts only the last two if it ticks only when it is advanced', () => {
    const clock = new HomeClock({ ticksOnlyWhenAdvanced: true });
    onTestFinished(() => clock.stop());
    const onMinute = vi.fn();
    clock.everyMinute(onMinute);

    vi.advanceTimersByTime(3 * MINUTE);
    clock.advance(2 * MINUTE);

    expect(onMinute).toHaveBeenCalledTimes(2);
  });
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
