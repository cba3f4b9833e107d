/*
 * Checks isTimeOfDay by trying each minute of a 24-hour window and collecting the moments at which
 * it holds.
 */
import { expect, it } from 'vitest';
import { isTimeOfDay } from './zoneClock.ts';

const MINUTE = 60_000;

// In Berlin, the clocks go forward from 2:00 to 3:00 on 28 March 2027, and back from 3:00 to 2:00 on 31 October.
it.each([
  ['on an ordinary day', { time: '2:30', occursAt: '2027-03-27T02:30+01:00' }],
  ['as 3:30 when the clocks skip it', { time: '2:30', occursAt: '2027-03-28T03:30+02:00' }],
  ['when the clocks show it twice', { time: '2:30', occursAt: '2027-10-31T02:30+01:00' }],
  ['after the clocks have changed', { time: '7:00', occursAt: '2027-10-31T07:00+01:00' }],
  ['just after midnight', { time: '0:10', occursAt: '2027-03-29T00:10+02:00' }],
])('a time of day in Berlin occurs once %s', (_when, { time, occursAt }) => {
  const [hour, minute] = time.split(':').map(Number);
  // The window ends at noon UTC on the expected date, because early hours in Berlin can fall on
  // the previous day in UTC: 00:10+02:00 on 29 March is 22:10Z on 28 March.
  const noon = Date.parse(`${occursAt.slice(0, 10)}T12:00Z`);
  const occurrences: string[] = [];

  for (let now = noon - 24 * 60 * MINUTE; now < noon; now += MINUTE)
    if (isTimeOfDay(now, hour!, minute!, 'Europe/Berlin')) occurrences.push(new Date(now).toISOString());

  expect(occurrences).toEqual([new Date(occursAt).toISOString()]);
});
