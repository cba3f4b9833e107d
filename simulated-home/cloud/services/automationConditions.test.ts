import { describe, expect, it } from 'vitest';
import type { AutomationCondition } from '../cloudData.ts';
import { isMet } from './automationConditions.ts';

const FRIDAY = 5;
const SATURDAY = 6;

/** Returns a time window between two full hours in Kolkata, where the clocks are 5:30 hours ahead of UTC. */
const isBetween = (after: string, before: string, day: number): AutomationCondition => ({
  timer: {
    dayOfWeek: [day],
    after: { hour: after, minute: '0' },
    before: { hour: before, minute: '0' },
    timeZone: 'Asia/Kolkata',
  },
});

const berlin = { latitude: 52.5, longitude: 13.4, timeZone: 'Europe/Berlin' };
const isAfterSunset = { sun: { ...berlin, sunSet: { offset: '+', dayOfWeek: [FRIDAY] } } };
const isBeforeSunrise = (day: number): AutomationCondition => ({
  sun: { ...berlin, sunRise: { offset: '-', dayOfWeek: [day] } },
});

/** Returns whether a condition is met at a time in UTC on 1 May 2026, which is a Friday. */
const isMetAt = (time: string, condition: AutomationCondition) =>
  isMet(condition, Date.parse(`2026-05-01T${time}Z`), () => undefined);

it.each([
  ['in its time window', { condition: isBetween('8', '18', FRIDAY), time: '12:00' }],
  [
    'before midnight, if its window includes midnight',
    { condition: isBetween('21', '6', FRIDAY), time: '16:00' },
  ],
  [
    'after midnight, if its window includes midnight',
    { condition: isBetween('21', '6', FRIDAY), time: '20:00' },
  ],
  ['after sunset', { condition: isAfterSunset, time: '20:00' }],
  ['before sunrise', { condition: isBeforeSunrise(FRIDAY), time: '02:00' }],
])('a condition is met %s', (_when, { condition, time }) => {
  expect(isMetAt(time, condition)).toBe(true);
});

it.each([
  ['at the end of its time window', { condition: isBetween('8', '18', FRIDAY), time: '12:30' }],
  ['on another day', { condition: isBetween('8', '18', SATURDAY), time: '12:00' }],
  ['in the night before its window starts', { condition: isBetween('21', '6', SATURDAY), time: '20:00' }],
  ['before sunset', { condition: isAfterSunset, time: '10:00' }],
  ['before sunrise on another day', { condition: isBeforeSunrise(SATURDAY), time: '02:00' }],
])('a condition is not met %s', (_when, { condition, time }) => {
  expect(isMetAt(time, condition)).toBe(false);
});

describe('the condition that a lamp is red', () => {
  const red = { red: 255, green: 0, blue: 0 };
  const lamp = { localDeviceId: 'lamp', cloudDeviceId: '', productId: '' };
  const isRed = { device: { entityInfo: [lamp], service: { state: { status: 'on', color: red } } } };

  it('is met while the lamp shows the colour', () => {
    expect(isMet(isRed, 0, () => ({ status: 'on', color: red, mode: 'rgb' }))).toBe(true);
  });

  it('is not met while the lamp shows white', () => {
    expect(isMet(isRed, 0, () => ({ status: 'on', color: red, mode: 'cct' }))).toBe(false);
  });

  it('is not met if the lamp is unknown', () => {
    expect(isMet(isRed, 0, () => undefined)).toBe(false);
  });
});
