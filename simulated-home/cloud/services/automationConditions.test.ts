import { describe, expect, it } from 'vitest';
import type { AutomationCondition } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { isMet } from './automationConditions.ts';

// Automations can have conditions: a time of day, the sun, or the state of a device.
// Here, all of them are for a home in Kolkata.

const FRIDAYS = [5];
const timeZone = 'Asia/Kolkata';
const kolkata = { latitude: 22.6, longitude: 88.4, timeZone };

/** Creates a condition for the time between two full hours, such as "8" and "18". */
const onFridays = ({ after, before }: { after: string; before: string }): AutomationCondition => ({
  timer: {
    dayOfWeek: FRIDAYS,
    timeZone,
    after: { hour: after, minute: '00' },
    before: { hour: before, minute: '00' },
  },
});

it.each([
  [
    'from 8:00 to 18:00',
    {
      condition: onFridays({ after: '8', before: '18' }),
      met: ['Fri 1 May 17:30'],
      notMet: ['Thu 30 April 17:30', 'Fri 1 May 18:00'],
    },
  ],
  [
    'from 21:00 until 6:00 on the next day',
    {
      condition: onFridays({ after: '21', before: '6' }),
      met: ['Fri 1 May 21:30', 'Sat 2 May 1:30'],
      notMet: ['Fri 1 May 1:30'],
    },
  ],
  [
    'after sunset',
    {
      condition: { sun: { ...kolkata, sunSet: { offset: '+', dayOfWeek: FRIDAYS } } }, // "+" is after
      met: ['Fri 1 May 22:00'],
      notMet: ['Fri 1 May 12:00'],
    },
  ],
  [
    'before sunrise',
    {
      condition: { sun: { ...kolkata, sunRise: { offset: '-', dayOfWeek: FRIDAYS } } }, // "-" is before
      met: ['Fri 1 May 4:00'],
      notMet: ['Thu 30 April 4:00'],
    },
  ],
])('a condition for Fridays %s is only met in this time', (_time, { condition, met, notMet }) => {
  const isMetAt = (time: string) => isMet(condition, Date.parse(`${time} 2026 +0530`), () => undefined);

  for (const time of met) expect.soft(isMetAt(time), time).toBe(true);
  for (const time of notMet) expect.soft(isMetAt(time), time).toBe(false);
});

describe('the condition that a lamp is red', () => {
  const red = { red: 255, green: 0, blue: 0 };
  const lamp = { localDeviceId: 'lamp', cloudDeviceId: '', productId: '' };
  const isRed = { device: { entityInfo: [lamp], service: { state: { status: 'on', color: red } } } };
  const isMetBy = (lampState: DeviceState | undefined) => isMet(isRed, Date.now(), () => lampState);

  it('is met while the lamp shows the colour', () => {
    expect(isMetBy({ status: 'on', color: red, mode: 'rgb' })).toBe(true);
  });

  it('is not met while the lamp shows white', () => {
    // The lamp still remembers the colour. "cct" is the mode for white light.
    expect(isMetBy({ status: 'on', color: red, mode: 'cct' })).toBe(false);
  });

  it('is not met if the lamp is unknown', () => {
    expect(isMetBy(undefined)).toBe(false);
  });
});
