import { describe, expect, it } from 'vitest';
import { localTimeLine, timerLine, utcLine } from './scheduleLine';
import { parseRoutine, readLine } from './testing/weeklyTimes';

// A schedule line defines when a device runs a routine or timer. "C 30 6 * * 0" means 06:30 on Mondays. In the
// lines, days count from 0 (Monday) to 6. In the app, they count from 1 to 7.

it('a timer counts down in seconds', () => {
  const FIVE_MINUTES = 300_000;
  expect(timerLine({ duration: FIVE_MINUTES })).toBe('R 300');
});

const routine = { type: 'FIXED_TIME', hour: 6, minute: 5 };

describe('for a device that keeps local time, the line has', () => {
  it('the time and the days of the routine', () => {
    const MONDAY = 1;
    const SUNDAY = 7;
    expect(localTimeLine({ ...routine, dayOfWeek: [MONDAY, SUNDAY] })).toBe('C 5 6 * * 0,6');
  });

  it('a star for every day', () => {
    expect(localTimeLine({ ...routine, dayOfWeek: [1, 2, 3, 4, 5, 6, 7] })).toBe('C 5 6 * * *');
  });
});

describe('for a device that keeps UTC, the line has', () => {
  it.each([
    { home: 'Monday 02:00', hoursAhead: 2, utc: 'Monday 00:00' },
    { home: 'Monday 01:59', hoursAhead: 2, utc: 'Sunday 23:59' },
    { home: 'Monday 05:15', hoursAhead: 5.5, utc: 'Sunday 23:45' },
    { home: 'Monday 08:00', hoursAhead: -5, utc: 'Monday 13:00' },
    { home: 'Sunday 20:00', hoursAhead: -5, utc: 'Monday 01:00' },
    { home: 'Monday 20:45', hoursAhead: -3.5, utc: 'Tuesday 00:15' },
  ])('$utc for $home in a home that is $hoursAhead hours ahead', ({ home, hoursAhead, utc }) => {
    const line = utcLine(parseRoutine(home), 60 * hoursAhead);
    expect(readLine(line)).toBe(utc);
  });

  it('the days in the order of the routine', () => {
    const WEDNESDAY = 3;
    const MONDAY = 1;
    expect(utcLine({ ...routine, dayOfWeek: [WEDNESDAY, MONDAY] }, 0)).toBe('C 5 6 * * 2,0');
  });

  it('a list of all days instead of a star', () => {
    const line = utcLine({ ...routine, dayOfWeek: [1, 2, 3, 4, 5, 6, 7] }, 0);
    expect(line).toBe('C 5 6 * * 0,1,2,3,4,5,6');
  });
});

it('a routine of an unknown type has no line', () => {
  const unknownRoutine = { ...routine, type: 'FROM_A_NEWER_APP', dayOfWeek: [1] };
  expect(localTimeLine(unknownRoutine)).toBeUndefined();
  expect(utcLine(unknownRoutine, 0)).toBeUndefined();
});
