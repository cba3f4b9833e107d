import { expect, it } from 'vitest';
import { isTimeOfDay } from './zoneClock.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

it.each([
  ['on an ordinary day', { day: '2027-03-27', hour: 2, minute: 30, inUtc: '2027-03-27T01:30Z' }],
  ['when the clocks skip it', { day: '2027-03-28', hour: 2, minute: 30, inUtc: '2027-03-28T01:30Z' }],
  ['when the clocks show it twice', { day: '2027-10-31', hour: 2, minute: 30, inUtc: '2027-10-31T01:30Z' }],
  ['after a clock change', { day: '2027-10-31', hour: 7, minute: 0, inUtc: '2027-10-31T06:00Z' }],
  ['just after midnight', { day: '2027-03-29', hour: 0, minute: 10, inUtc: '2027-03-28T22:10Z' }],
])('a time of day in Berlin occurs once %s', (_when, { day, hour, minute, inUtc }) => {
  const noon = Date.parse(`${day}T12:00Z`);
  const occurrences: string[] = [];

  // The 24 hours until noon, which don't contain the same time on the days before and after.
  for (let time = noon - DAY; time < noon; time += MINUTE)
    if (isTimeOfDay(time, hour, minute, 'Europe/Berlin')) occurrences.push(new Date(time).toISOString());

  expect(occurrences).toEqual([new Date(inUtc).toISOString()]);
});
