import { expect, test } from 'vitest';
import type { AutomationCondition } from '../cloudData.ts';
import { isMet } from './automationConditions.ts';

const at = (hour: string) => ({ hour, minute: '0' });
const window = (dayOfWeek: number[], after: string, before: string): AutomationCondition => ({
  timer: { dayOfWeek, after: at(after), before: at(before), timeZone: 'Asia/Kolkata' },
});
const berlin = { latitude: 52.5, longitude: 13.4, timeZone: 'Europe/Berlin' };
const sun = (event: 'sunRise' | 'sunSet', offset: string, dayOfWeek = [5]): AutomationCondition => ({
  sun: { ...berlin, [event]: { offset, dayOfWeek } },
});
const lamp = { localDeviceId: 'lamp', cloudDeviceId: '', productId: '' };
const red = { red: 255, green: 0, blue: 0 };
const isRed = { device: { entityInfo: [lamp], service: { state: { status: 'on', color: red } } } };

const friday = [5];
const saturday = [6];
// 1 May 2026 is a Friday. Kolkata is 5:30 hours ahead of UTC.
// biome-ignore format: one case per row
test.each<[string, AutomationCondition, string, boolean]>([
  ['is met inside its time window', window(friday, '8', '18'), '2026-05-01T12:00Z', true],
  ['is not met at the end of its time window', window(friday, '8', '18'), '2026-05-01T12:30Z', false],
  ['is not met on another day', window(saturday, '8', '18'), '2026-05-01T12:00Z', false],
  ['is met before midnight in a window that includes midnight', window(friday, '21', '6'), '2026-05-01T16:00Z', true],
  ['is met after midnight in a window that includes midnight', window(friday, '21', '6'), '2026-05-01T20:00Z', true],
  ['is not met after midnight if the window starts later that day', window(saturday, '21', '6'), '2026-05-01T20:00Z', false],
  ['is met after sunset', sun('sunSet', '+'), '2026-05-01T20:00Z', true],
  ['is not met before sunset', sun('sunSet', '+'), '2026-05-01T10:00Z', false],
  ['is met before sunrise', sun('sunRise', '-'), '2026-05-01T02:00Z', true],
  ['is not met before sunrise on another day', sun('sunRise', '-', saturday), '2026-05-01T02:00Z', false],
])('a condition %s', (_, condition, time, expected) => {
  expect(isMet(condition, Date.parse(time), () => undefined)).toBe(expected);
});

test('a lamp only counts as red while it shows its colour instead of white', () => {
  const isMetBy = (state?: object) => isMet(isRed, 0, () => state as never);
  const states = [
    { status: 'on', color: red, mode: 'rgb' },
    { status: 'on', color: red, mode: 'cct' },
    undefined,
  ];
  expect(states.map(isMetBy)).toEqual([true, false, false]);
});
