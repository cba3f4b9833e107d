import { describe, expect, it } from 'vitest';
import type { AutomationCondition } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { isMet } from './automationConditions.ts';

// Automations can have conditions: a time of day, the sun, or the state of a device.
// Here, all of them are for a home in Kolkata.

const FRIDAYS = [5];
const timeZone = 'Asia/Kolkata';
const kolkata = { latitude: 22.6, longitude: 88.4, timeZone };

it('a condition for Fridays from 8:00 to 18:00 is only met in this time', () => {
  const after = { hour: '8', minute: '00' };
  const before = { hour: '18', minute: '00' };
  const condition = { timer: { dayOfWeek: FRIDAYS, after, before, timeZone } };

  expect(isMetAt('Thursday 17:30', condition)).toBe(false);
  expect(isMetAt('Friday 17:30', condition)).toBe(true);
  expect(isMetAt('Friday 18:00', condition)).toBe(false);
});

it('a condition for Fridays from 21:00 to 6:00 is met until Saturday morning', () => {
  const after = { hour: '21', minute: '00' };
  const before = { hour: '6', minute: '00' };
  const condition = { timer: { dayOfWeek: FRIDAYS, after, before, timeZone } };

  expect(isMetAt('Friday 1:30', condition)).toBe(false);
  expect(isMetAt('Friday 21:30', condition)).toBe(true);
  expect(isMetAt('Saturday 1:30', condition)).toBe(true);
});

it('a condition for Fridays after sunset is met in the evening, but not at noon', () => {
  const condition = { sun: { ...kolkata, sunSet: { offset: '+', dayOfWeek: FRIDAYS } } }; // "+" is after

  expect(isMetAt('Friday 12:00', condition)).toBe(false);
  expect(isMetAt('Friday 22:00', condition)).toBe(true);
});

it('a condition for Fridays before sunrise is met early on Friday, but not on Thursday', () => {
  const condition = { sun: { ...kolkata, sunRise: { offset: '-', dayOfWeek: FRIDAYS } } }; // "-" is before

  expect(isMetAt('Thursday 4:00', condition)).toBe(false);
  expect(isMetAt('Friday 4:00', condition)).toBe(true);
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

/** Returns whether the condition is met at a time in Kolkata, such as "Friday 17:30". */
function isMetAt(dayAndTime: string, condition: AutomationCondition): boolean {
  const dateAndTime = dayAndTime
    .replace('Thursday', '30 Apr 2026')
    .replace('Friday', '1 May 2026')
    .replace('Saturday', '2 May 2026');
  return isMet(condition, Date.parse(`${dateAndTime} +0530`), () => undefined);
}
