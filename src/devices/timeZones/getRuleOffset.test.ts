import { describe, expect, it } from 'vitest';
import { getRuleOffset } from './getRuleOffset';

// Newer devices only know their time zone as a POSIX rule. The app has to work out what their clocks show.
//
// For example, the parts of the rule for Greenland, "<-02>2<-01>,M3.5.0/-1,M10.5.0/0", are:
// - `<-02>2`: the name of the usual time, and that it is 2 hours behind UTC
// - `<-01>`: the name of the summer time, which is an hour ahead of the usual time
// - `M3.5.0/-1`: summer begins an hour before the last Sunday in March, so on Saturday at 23:00
// - `M10.5.0/0`: summer ends on the last Sunday in October at 0:00
//
// Without an hour, clocks change at 2:00. South of the equator, summer begins in September and ends in April.

const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';
const NEW_YORK = 'EST5EDT,M3.2.0,M11.1.0';
const GREENLAND = '<-02>2<-01>,M3.5.0/-1,M10.5.0/0';
const AMMAN = 'EET-2EEST,M3.5.4/24,M10.5.5/1';
const JERUSALEM = 'IST-2IDT,M3.4.5/2,M10.5.0/2';
const SANTIAGO = 'CLT4CLST,M9.1.6/24,M4.1.6/24';
/** Irish law calls summer time the usual time, so the rule contains the start and end of winter time instead. */
const DUBLIN = 'IST-1GMT0,M10.5.0,M3.5.0/1';

const MINUTE = 60_000;

/** Returns what a clock that follows the rule shows, such as "13:00". */
function readClock(rule: string, time: number): string {
  return new Date(time + getRuleOffset(rule, time) * MINUTE).toISOString().slice(11, 16);
}

describe('the app knows when clocks go', () => {
  it.each([
    ['forward in Berlin', { rule: BERLIN, utc: '2027-03-28T01:00Z', from: '01:59', to: '03:00' }],
    ['back in Berlin', { rule: BERLIN, utc: '2027-10-31T01:00Z', from: '02:59', to: '02:00' }],
    [
      'back at 2:00 if the rule has no hour, as in New York', // the first Sunday in November 2027 is the 7th
      { rule: NEW_YORK, utc: '2027-11-07T06:00Z', from: '01:59', to: '01:00' },
    ],
    [
      'forward an hour before the day in the rule, as in Greenland',
      { rule: GREENLAND, utc: '2027-03-28T01:00Z', from: '22:59', to: '00:00' },
    ],
    [
      'back at midnight, as in Greenland',
      { rule: GREENLAND, utc: '2027-10-31T01:00Z', from: '23:59', to: '23:00' },
    ],
    [
      'forward at the end of a day, as in Amman',
      { rule: AMMAN, utc: '2027-03-25T22:00Z', from: '23:59', to: '01:00' },
    ],
    [
      'forward on the fourth Friday, even if there is a fifth, as in Jerusalem',
      { rule: JERUSALEM, utc: '2028-03-24T00:00Z', from: '01:59', to: '03:00' },
    ],
    [
      'back at the end of the first Saturday, even if it is the 1st, as in Santiago',
      { rule: SANTIAGO, utc: '2028-04-02T03:00Z', from: '23:59', to: '23:00' },
    ],
    [
      'forward in September south of the equator, as in Santiago',
      { rule: SANTIAGO, utc: '2027-09-05T04:00Z', from: '23:59', to: '01:00' },
    ],
    [
      'forward if the rule contains the winter time, as in Dublin',
      { rule: DUBLIN, utc: '2027-03-28T01:00Z', from: '00:59', to: '02:00' },
    ],
    [
      'back if the rule contains the winter time, as in Dublin',
      { rule: DUBLIN, utc: '2027-10-31T01:00Z', from: '01:59', to: '01:00' },
    ],
  ])('%s', (_, { rule, utc, from, to }) => {
    const change = Date.parse(utc);

    expect(readClock(rule, change - MINUTE)).toBe(from);
    expect(readClock(rule, change)).toBe(to);
  });
});

const NOON_IN_UTC = Date.parse('2027-01-15T12:00Z');

it.each([
  ['half hours ahead of UTC, as in India', { rule: 'IST-5:30', clockAtNoon: '17:30' }],
  ['half hours behind UTC, as in Newfoundland', { rule: '<-0330>3:30', clockAtNoon: '08:30' }],
  ['a plus sign, as in Brazil', { rule: '<GMT-3>+3', clockAtNoon: '09:00' }],
])('the app understands rules with %s', (_, { rule, clockAtNoon }) => {
  expect(readClock(rule, NOON_IN_UTC)).toBe(clockAtNoon);
});

it('clocks with an invalid rule show UTC', () => {
  expect(readClock('invalid', NOON_IN_UTC)).toBe('12:00');
});
