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
/** South of the equator, summer begins in September and ends in April, here on the first Saturday at 24:00. */
const SANTIAGO = 'CLT4CLST,M9.1.6/24,M4.1.6/24';

// `ahead` is in minutes.
describe('the app knows how far clocks are ahead of UTC', () => {
  it.each([
    ['in Berlin in winter', { rule: BERLIN, utc: '2027-01-15T12:00Z', ahead: 60 }],
    ['in Berlin in summer', { rule: BERLIN, utc: '2027-07-15T12:00Z', ahead: 120 }],
    ['in Greenland a minute before summer time', { rule: GREENLAND, utc: '2027-03-28T00:59Z', ahead: -120 }],
    ['in Greenland when summer time begins', { rule: GREENLAND, utc: '2027-03-28T01:00Z', ahead: -60 }],
    [
      'in Santiago in the last minute of summer time',
      { rule: SANTIAGO, utc: '2027-04-04T02:59Z', ahead: -180 },
    ],
    ['in Santiago when summer time has ended', { rule: SANTIAGO, utc: '2027-04-04T03:00Z', ahead: -240 }],
    ['in Santiago a minute before summer time', { rule: SANTIAGO, utc: '2027-09-05T03:59Z', ahead: -240 }],
    ['in Santiago when summer time begins', { rule: SANTIAGO, utc: '2027-09-05T04:00Z', ahead: -180 }],
    ['by 0 minutes if the rule is invalid', { rule: 'invalid', utc: '2027-07-15T12:00Z', ahead: 0 }],
  ])('%s', (_, { rule, utc, ahead }) => {
    const offset = getRuleOffset(rule, Date.parse(utc));
    expect(offset + 0).toBe(ahead); // `+ 0` because `toBe` distinguishes -0 from 0
  });
});

// If this fails, add the correct time to the table above, to find out whether the app or the simulated device is wrong.
it('the app expects the time that simulated devices show, whatever their rule', () => {
  const rulesFromApp = new Set(Object.values(timezoneMappings));
  const rulesFromElsewhere = ['IST-5:30', '<-0330>3:30', GREENLAND];

  for (const rule of [...rulesFromApp, ...rulesFromElsewhere]) {
    const getDeviceOffset = readTimezone(rule);
    const inApp = listClockChanges((time) => getRuleOffset(rule, time));
    const onDevice = listClockChanges((time) => getDeviceOffset(time) / MINUTE);
    expect(inApp, rule).toEqual(onDevice);
  }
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
