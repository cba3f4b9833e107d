import { expect, test, vi } from 'vitest';
import { HomeClock } from './clock.ts';

test.each([
  ['a running home', 5, false],
  ['a home that stands still', 2, true],
])(
  '%s counts %i minutes when three have passed and the clock is advanced by two',
  (_, counted, ticksOnlyWhenAdvanced) => {
    vi.useFakeTimers();
    const clock = new HomeClock({ ticksOnlyWhenAdvanced });
    let minutes = 0;
    clock.everyMinute(() => minutes++);
    vi.advanceTimersByTime(3 * 60_000);
    clock.advance(2 * 60_000);
    clock.stop();
    vi.useRealTimers();
    expect(minutes).toBe(counted);
  },
);

test('alarms that were missed during sleep ring within a second, in order and with their own time', () => {
  vi.useFakeTimers();
  const clock = new HomeClock();
  const start = clock.now();
  const rung: number[] = [];
  const ringEachHour = () => {
    rung.push(clock.now() - start);
    clock.after(3_600_000, ringEachHour);
  };
  clock.after(3_600_000, ringEachHour);
  vi.setSystemTime(start + 2.5 * 3_600_000);
  vi.advanceTimersByTime(1000);
  clock.stop();
  vi.useRealTimers();
  expect(rung).toEqual([3_600_000, 7_200_000]);
});
