import { expect, it } from 'vitest';
import { readTimezone } from '../../../simulated-home/timezone';
import { getRuleOffset } from './getRuleOffset';
import { timezoneMappings } from './timezoneMappings';

// Newer devices only know their time zone as a POSIX rule. The app has to work out what their clocks show.

const HOUR = 3_600_000;

it('the app expects the time that devices show, in every hour of a year', () => {
  const rules = [
    ...new Set(Object.values(timezoneMappings)),
    // The app sends none of these, but a device may have got its time zone elsewhere.
    'IST-5:30',
    '<-0330>3:30',
    '<-02>2<-01>,M3.5.0/-1,M10.5.0/0', // "-1" is 23:00 on the day before
    'invalid',
  ];
  for (const rule of rules) {
    const getDeviceOffset = readTimezone(rule);
    for (let time = Date.UTC(2027, 0); time < Date.UTC(2028, 0); time += HOUR)
      if (60_000 * getRuleOffset(rule, time) !== getDeviceOffset(time))
        expect.fail(`${rule} differs at ${new Date(time).toISOString()}`);
  }
});
