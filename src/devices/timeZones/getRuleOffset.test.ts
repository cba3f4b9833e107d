import { describe, expect, it } from 'vitest';
import { readTimezone } from '../../../simulated-home/timezone';
import { getRuleOffset } from './getRuleOffset';
import { timezoneMappings } from './timezoneMappings';

// Newer devices only know their time zone as a POSIX rule. The app has to work out what their clocks show.

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';
/*
 * The parts of this rule are:
 * - `<-02>2`: the name of the usual time, and that it is 2 hours behind UTC
 * - `<-01>`: the name of the summer time, which is an hour ahead of the usual time
 * - `M3.5.0/-1`: summer begins an hour before the last Sunday in March, so on Saturday at 23:00
 * - `M10.5.0/0`: summer ends on the last Sunday in October at 0:00
 */
const GREENLAND = '<-02>2<-01>,M3.5.0/-1,M10.5.0/0';

describe('the time that clocks are ahead of UTC, in minutes, is', () => {
  it.each([
    ['60 in Berlin in winter', { rule: BERLIN, utc: '2027-01-15T12:00Z', ahead: 60 }],
    ['120 in Berlin in summer', { rule: BERLIN, utc: '2027-07-15T12:00Z', ahead: 120 }],
    ['-120 in Greenland before summer time', { rule: GREENLAND, utc: '2027-03-28T00:59Z', ahead: -120 }],
    ['-60 in Greenland in summer time', { rule: GREENLAND, utc: '2027-03-28T01:00Z', ahead: -60 }],
  ])('%s', (_, { rule, utc, ahead }) => {
    expect(getRuleOffset(rule, Date.parse(utc))).toBe(ahead);
  });
});

it('an invalid rule counts as UTC', () => {
  const summer = Date.parse('2027-07-15T12:00Z');
  expect(getRuleOffset('invalid', summer)).toBe(getRuleOffset('GMT0', summer));
});

// If this fails, add the correct time to the table above, to find out whether the app or the simulated device is wrong.
it.each([
  ...new Set(Object.values(timezoneMappings)),
  // The app sends none of these, but a device may have got its time zone elsewhere.
  'IST-5:30',
  '<-0330>3:30',
  GREENLAND,
])('the app expects the time that simulated devices show with the rule %s', (rule) => {
  const getDeviceOffset = readTimezone(rule);

  const inApp = listClockChanges((time) => getRuleOffset(rule, time));
  const onDevice = listClockChanges((time) => getDeviceOffset(time) / MINUTE);

  expect(inApp).toEqual(onDevice);
});

/** Returns the offset at the beginning of 2027, and each hour of the year in which it changes, with the new offset. */
function listClockChanges(getOffset: (time: number) => number) {
  const changes: { utc: string; ahead: number }[] = [];
  for (let time = Date.UTC(2027, 0); time < Date.UTC(2028, 0); time += HOUR) {
    const ahead = getOffset(time);
    if (ahead !== changes.at(-1)?.ahead) changes.push({ utc: new Date(time).toISOString(), ahead });
  }
  return changes;
}
