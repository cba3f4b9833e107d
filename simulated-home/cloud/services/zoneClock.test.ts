import { expect, test } from 'vitest';
import { isTimeOfDay } from './zoneClock.ts';

const MINUTE = 60_000;

test.each([
  ['on a usual day', '2027-03-27', '2:30', ['2027-03-27T01:30Z']],
  ['when the clocks leave that time out', '2027-03-28', '2:30', ['2027-03-28T01:30Z']],
  ['when they show it twice', '2027-10-31', '2:30', ['2027-10-31T01:30Z']],
  ['after the change', '2027-10-31', '7:00', ['2027-10-31T06:00Z']],
  ['just after midnight', '2027-03-29', '0:10', ['2027-03-28T22:10Z']],
])('a time of the day comes once %s', (_, day, time, expected) => {
  const [hour, minute] = time.split(':').map(Number);
  const noonBefore = Date.parse(`${day}T12:00Z`) - 1440 * MINUTE;
  // From the noon before to the next one, less what belongs to the neighbours.
  const minutes = Array.from({ length: 1440 }, (_, index) => noonBefore + index * MINUTE);
  const due = minutes.filter((moment) => isTimeOfDay(moment, hour!, minute!, 'Europe/Berlin'));
  expect(due).toEqual(expected.map((moment) => Date.parse(moment)));
});
