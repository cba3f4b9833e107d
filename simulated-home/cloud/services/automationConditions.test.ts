import { describe, expect, it } from 'vitest';
import type { AutomationCondition } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { isMet } from './automationConditions.ts';

// Automations can have conditions: a time of day, the sun, or the state of a device. Here, times of day are in Kolkata (+0530),
// and the sun shines on Berlin (+0200). All these conditions are for Fridays.
// A time window belongs to the day on which it starts.

const FRIDAY = 5;

it.each([
  [
    'in its time window',
    { condition: onFridaysBetween('8:00', '18:00'), time: 'Fri, 1 May 2026 17:30 +0530' },
  ],
  [
    'on Friday before midnight, if its window ends on Saturday',
    { condition: onFridaysBetween('21:00', '6:00'), time: 'Fri, 1 May 2026 21:30 +0530' },
  ],
  [
    'on Saturday after midnight, if its window started on Friday evening',
    { condition: onFridaysBetween('21:00', '6:00'), time: 'Sat, 2 May 2026 1:30 +0530' },
  ],
  ['after sunset', { condition: onFridaysAfterSunset(), time: 'Fri, 1 May 2026 22:00 +0200' }],
  ['before sunrise', { condition: onFridaysBeforeSunrise(), time: 'Fri, 1 May 2026 4:00 +0200' }],
])('a condition is met %s', (_when, { condition, time }) => {
  expect(isMetAt(time, condition)).toBe(true);
});

it.each([
  [
    'at the end of its time window',
    { condition: onFridaysBetween('8:00', '18:00'), time: 'Fri, 1 May 2026 18:00 +0530' },
  ],
  ['on a Thursday', { condition: onFridaysBetween('8:00', '18:00'), time: 'Thu, 30 Apr 2026 17:30 +0530' }],
  [
    'on Friday after midnight, if its window only starts in the evening',
    { condition: onFridaysBetween('21:00', '6:00'), time: 'Fri, 1 May 2026 1:30 +0530' },
  ],
  ['before sunset', { condition: onFridaysAfterSunset(), time: 'Fri, 1 May 2026 12:00 +0200' }],
  [
    'before sunrise on a Thursday',
    { condition: onFridaysBeforeSunrise(), time: 'Thu, 30 Apr 2026 4:00 +0200' },
  ],
])('a condition is not met %s', (_when, { condition, time }) => {
  expect(isMetAt(time, condition)).toBe(false);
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

/** Returns a time window in Kolkata, where the clocks are 5:30 hours ahead of UTC. */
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
  return { sun: { ...inBerlin(), sunSet: { offset: AFTER, dayOfWeek: [FRIDAY] } } };
}

function onFridaysBeforeSunrise(): AutomationCondition {
  const BEFORE = '-';
  return { sun: { ...inBerlin(), sunRise: { offset: BEFORE, dayOfWeek: [FRIDAY] } } };
}

function inBerlin() {
  return { latitude: 52.5, longitude: 13.4, timeZone: 'Europe/Berlin' };
}

function isMetAt(time: string, condition: AutomationCondition): boolean {
  return isMet(condition, Date.parse(time), () => undefined);
}
