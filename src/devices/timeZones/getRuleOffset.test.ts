import { expect, it } from 'vitest';
import { readTimezone } from '../../../simulated-home/timezone';
import { getRuleOffset } from './getRuleOffset';
import { timezoneMappings } from './timezoneMappings';

// Newer devices only know their time zone as a POSIX rule. The app has to work out what their clocks show.

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/*
 * The parts of this rule are:
 * - `<-02>2`: the name of the usual time, and that it is 2 hours behind UTC
 * - `<-01>`: the name of the summer time, which is an hour ahead of the usual time
 * - `M3.5.0/-1`: summer begins an hour before the last Sunday in March, so on Saturday at 23:00
 * - `M10.5.0/0`: summer ends on the last Sunday in October at 0:00
 */
const GREENLAND = '<-02>2<-01>,M3.5.0/-1,M10.5.0/0';

// The other test covers usual rules. These are so unusual that the app and the simulated devices could both be wrong.
it.each([
  ['Greenland before summer time', { rule: GREENLAND, utc: '2027-03-28T00:59', clock: '2027-03-27T22:59' }],
  ['Greenland in summer time', { rule: GREENLAND, utc: '2027-03-28T01:00', clock: '2027-03-28T00:00' }],
  ['a place with an invalid rule', { rule: 'invalid', utc: '2027-07-15T12:00', clock: '2027-07-15T12:00' }],
])('the app knows what clocks show in %s', (_, { rule, utc, clock }) => {
  const time = Date.parse(`${utc}Z`);
  const shown = new Date(time + getRuleOffset(rule, time) * MINUTE);
  expect(shown.toISOString().slice(0, clock.length)).toBe(clock);
});

it('the app expects the time that simulated devices show, in every hour of a year', () => {
  const rules = [
    ...new Set(Object.values(timezoneMappings)),
    // The app sends none of these, but a device may have got its time zone elsewhere.
    'IST-5:30',
    '<-0330>3:30',
    GREENLAND,
  ];
  for (const rule of rules) {
    const getDeviceOffset = readTimezone(rule);
    for (let time = Date.UTC(2027, 0); time < Date.UTC(2028, 0); time += HOUR) {
      const [expected, shown] = [getRuleOffset(rule, time), getDeviceOffset(time) / MINUTE];
      if (expected !== shown) {
        const date = new Date(time).toISOString();
        expect.fail(
          `${rule} at ${date}: ${shown} minutes ahead of UTC in simulated-home/timezone.ts, but ${expected} in ` +
            'getRuleOffset.ts. Add the correct time to the table above, to find out which is wrong.',
        );
      }
    }
  }
});
