import { expect, test } from 'vitest';
import { isTimeOfDay } from './zoneClock.ts';

const MINUTE = 60_000;

test.each([
  ['on an ordinary day', '2027-03-27', '2:30', ['2027-03-27T01:30Z']],
  ['when the clocks skip it', '2027-03-28', '2:30', ['2027-03-28T01:30Z']],
  ['when the clocks show it twice', '2027-10-31', '2:30', ['2027-10-31T01:30Z']],
  ['after a clock change', '2027-10-31', '7:00', ['2027-10-31T06:00Z']],
  ['just after midnight', '2027-03-29', '0:10', ['2027-03-28T22:10Z']],
])('a time of day occurs once %s', (_, day, time, expected) => {
  const [hour, minute] = time.split(':').map(Number);
  const noonBefore = Date.parse(`${day}T12:00Z`) - 1440 * MINUTE;
  // The 24 hours until noon on this day, which don't contain the same time on the days before and after.
  const minutes = Array.from({ length: 1440 }, (_, index) => noonBefore + index * MINUTE);
  const due = minutes.filter((moment) => isTimeOfDay(moment, hour!, minute!, 'Europe/Berlin'));
  expect(due).toEqual(expected.map((moment) => Date.parse(moment)));
});
