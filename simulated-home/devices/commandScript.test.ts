import { describe, expect, test } from 'vitest';
import { readTimezone } from '../timezone.ts';
import { nextRun, parseScript, type Schedule } from './commandScript.ts';

const weekly = (line: string) => parseScript(`${line};`).schedule as Extract<Schedule, { kind: 'weekly' }>;

const berlin = readTimezone('CET-1CEST,M3.5.0,M10.5.0/3');
// 1 June 2026 is a Monday.
const june = (day: number, hour: number, minute: number) => Date.UTC(2026, 5, day, hour - 2, minute);
const march = (day: number, utcHour: number, minute: number) => Date.UTC(2026, 2, day, utcHour, minute);

describe('the next run of a weekly schedule', () => {
  test.each([
    ['is today if the time is still to come', 'C 30 6 * * 0,1,2,3,4', june(1, 5, 0), june(1, 6, 30)],
    ['is tomorrow once the minute has begun', 'C 30 6 * * 0,1,2,3,4', june(1, 6, 30), june(2, 6, 30)],
    ['is on Monday if it only runs on workdays', 'C 30 6 * * 0,1,2,3,4', june(5, 7, 0), june(8, 6, 30)],
    ['is a week later on a single weekday', 'C 0 22 * * 6', june(7, 22, 0), june(14, 22, 0)],
    ['is tomorrow if it runs every day', 'C 0 22 * * *', june(6, 23, 0), june(7, 22, 0)],
    ['is not before its start', `Cd ${june(10, 0, 0) / 1000} 0 15 8 * * 0,2`, june(1, 9, 0), june(10, 8, 15)],
    ['keeps its local time when the clocks change', 'C 30 6 * * *', march(28, 5, 30), march(29, 4, 30)],
    ['is not lost in an hour that the clocks skip', 'C 30 2 * * *', march(28, 1, 30), march(29, 1, 30)],
    ['keeps a 3-day interval', `Cd ${june(2, 0, 0) / 1000} 0 15 8 */3 * *`, june(2, 9, 0), june(5, 8, 15)],
  ])('%s', (_name, line, now, next) => {
    expect(nextRun(weekly(line), now, berlin)).toBe(next);
  });

  test('is in UTC for a device that keeps UTC', () => {
    expect(nextRun(weekly('C 15 23 * * 6'), Date.UTC(2026, 5, 1), () => 0)).toBe(
      Date.UTC(2026, 5, 7, 23, 15),
    );
  });
});

test.each(['s 1', 's 1;gbr 127;', 'fly 1;', 's -1;', 'C 30 x * * *;', 'R 1.5;s 0;'])(
  'refuses "%s"',
  (text) => {
    expect(() => parseScript(text)).toThrow();
  },
);
