import { describe, expect, it } from 'vitest';
import type { AutomationCondition } from '../cloudData.ts';
import { isMet } from './automationConditions.ts';

// Automations can have conditions: a time of day, the sun, or the state of a device. Here, times of day are in Kolkata (+0530),
// and the sun shines on Berlin (+0200). A time window belongs to the day on which it starts.

const FRIDAY = 5;
const SATURDAY = 6;
const ANY_TIME = 0;

it.each([
  [
    'in its time window',
    { condition: isBetween('8:00', '18:00', FRIDAY), time: 'Fri, 1 May 2026 17:30 +0530' },
  ],
  [
    'before midnight, if its window includes midnight',
    { condition: isBetween('21:00', '6:00', FRIDAY), time: 'Fri, 1 May 2026 21:30 +0530' },
  ],
  [
    'after midnight, if its window includes midnight',
    { condition: isBetween('21:00', '6:00', FRIDAY), time: 'Sat, 2 May 2026 1:30 +0530' },
  ],
  ['after sunset', { condition: isAfterSunset(FRIDAY), time: 'Fri, 1 May 2026 22:00 +0200' }],
  ['before sunrise', { condition: isBeforeSunrise(FRIDAY), time: 'Fri, 1 May 2026 4:00 +0200' }],
])('a condition is met %s', (_when, { condition, time }) => {
  expect(isMetAt(time, condition)).toBe(true);
});

it.each([
  [
    'at the end of its time window',
    { condition: isBetween('8:00', '18:00', FRIDAY), time: 'Fri, 1 May 2026 18:00 +0530' },
  ],
  [
    'on another day',
    { condition: isBetween('8:00', '18:00', SATURDAY), time: 'Fri, 1 May 2026 17:30 +0530' },
  ],
  [
    'after midnight, if its window only starts that evening',
    { condition: isBetween('21:00', '6:00', SATURDAY), time: 'Sat, 2 May 2026 1:30 +0530' },
  ],
  ['before sunset', { condition: isAfterSunset(FRIDAY), time: 'Fri, 1 May 2026 12:00 +0200' }],
  [
    'before sunrise on another day',
    { condition: isBeforeSunrise(SATURDAY), time: 'Fri, 1 May 2026 4:00 +0200' },
  ],
])('a condition is not met %s', (_when, { condition, time }) => {
  expect(isMetAt(time, condition)).toBe(false);
});

describe('the condition that a lamp is red', () => {
  const red = { red: 255, green: 0, blue: 0 };
  const lamp = { localDeviceId: 'lamp', cloudDeviceId: '', productId: '' };
  const isRed = { device: { entityInfo: [lamp], service: { state: { status: 'on', color: red } } } };

  it('is met while the lamp shows the colour', () => {
    expect(isMet(isRed, ANY_TIME, () => ({ status: 'on', color: red, mode: 'rgb' }))).toBe(true);
  });

  it('is not met while the lamp shows white', () => {
    // The lamp still remembers the colour. "cct" is the mode for white light.
    expect(isMet(isRed, ANY_TIME, () => ({ status: 'on', color: red, mode: 'cct' }))).toBe(false);
  });

  it('is not met if the lamp is unknown', () => {
    expect(isMet(isRed, ANY_TIME, () => undefined)).toBe(false);
  });
});

/** Returns a time window in Kolkata, where the clocks are 5:30 hours ahead of UTC. It starts on this day of the week. */
function isBetween(after: string, before: string, day: number): AutomationCondition {
  const readTime = (text: string) => {
    const [hour = '', minute = ''] = text.split(':');
    return { hour, minute };
  };
  const window = { after: readTime(after), before: readTime(before) };
  return { timer: { dayOfWeek: [day], ...window, timeZone: 'Asia/Kolkata' } };
}

/** Returns the condition that it is this day of the week in Berlin, and that the sun has set. */
function isAfterSunset(day: number): AutomationCondition {
  return { sun: { ...inBerlin(), sunSet: { offset: '+', dayOfWeek: [day] } } };
}

function isBeforeSunrise(day: number): AutomationCondition {
  return { sun: { ...inBerlin(), sunRise: { offset: '-', dayOfWeek: [day] } } };
}

function inBerlin() {
  return { latitude: 52.5, longitude: 13.4, timeZone: 'Europe/Berlin' };
}

function isMetAt(time: string, condition: AutomationCondition): boolean {
  return isMet(condition, Date.parse(time), () => undefined);
}
