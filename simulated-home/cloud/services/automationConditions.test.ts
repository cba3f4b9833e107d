import { describe, expect, it } from 'vitest';
import type { AutomationCondition } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { isMet } from './automationConditions.ts';

// Automations can have conditions: a time of day, the sun, or the state of a device.
// Here, all of them are for a home in Kolkata.

it('a condition for Fridays from 8:00 to 18:00 is only met in this time', () => {
  const condition = onFridaysBetween('8:00', '18:00');

  expect(isMetAt('Thursday 17:30', condition)).toBe(false);
  expect(isMetAt('Friday 17:30', condition)).toBe(true);
  expect(isMetAt('Friday 18:00', condition)).toBe(false);
});

it('a condition for Fridays from 21:00 to 6:00 is met until Saturday morning', () => {
  const condition = onFridaysBetween('21:00', '6:00');

  expect(isMetAt('Friday 1:30', condition)).toBe(false);
  expect(isMetAt('Friday 21:30', condition)).toBe(true);
  expect(isMetAt('Saturday 1:30', condition)).toBe(true);
});

it('a condition for Fridays after sunset is met in the evening, but not at noon', () => {
  const condition = onFridaysAfterSunset();

  expect(isMetAt('Friday 12:00', condition)).toBe(false);
  expect(isMetAt('Friday 22:00', condition)).toBe(true);
});

it('a condition for Fridays before sunrise is met early on Friday, but not on Thursday', () => {
  const condition = onFridaysBeforeSunrise();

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

const FRIDAY = 5;

function onFridaysBetween(after: string, before: string): AutomationCondition {
  const readTime = (text: string) => {
    const [hour = '', minute = ''] = text.split(':');
    return { hour, minute };
  };
  const window = { after: readTime(after), before: readTime(before) };
  return { timer: { dayOfWeek: [FRIDAY], ...window, timeZone: 'Asia/Kolkata' } };
}

function onFridaysAfterSunset(): AutomationCondition {
  const AFTER = '+';
  return { sun: { ...inKolkata(), sunSet: { offset: AFTER, dayOfWeek: [FRIDAY] } } };
}

function onFridaysBeforeSunrise(): AutomationCondition {
  const BEFORE = '-';
  return { sun: { ...inKolkata(), sunRise: { offset: BEFORE, dayOfWeek: [FRIDAY] } } };
}

function inKolkata() {
  return { latitude: 22.6, longitude: 88.4, timeZone: 'Asia/Kolkata' };
}

/** Returns whether the condition is met at a time in Kolkata, such as "Friday 17:30". */
function isMetAt(dayAndTime: string, condition: AutomationCondition): boolean {
  const dateAndTime = dayAndTime
    .replace('Thursday', '30 Apr 2026')
    .replace('Friday', '1 May 2026')
    .replace('Saturday', '2 May 2026');
  return isMet(condition, Date.parse(`${dateAndTime} +0530`), () => undefined);
}
