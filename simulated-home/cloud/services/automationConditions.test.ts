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
// The first of May 2026 is a Friday; Kolkata is 5:30 ahead.
// biome-ignore format: one case a row
test.each<[string, AutomationCondition, string, boolean]>([
  ['by day, inside', window(friday, '8', '18'), '2026-05-01T12:00Z', true],
  ['by day, at its end', window(friday, '8', '18'), '2026-05-01T12:30Z', false],
  ['by day, on another day', window(saturday, '8', '18'), '2026-05-01T12:00Z', false],
  ['over midnight, before it', window(friday, '21', '6'), '2026-05-01T16:00Z', true],
  ['over midnight, after it', window(friday, '21', '6'), '2026-05-01T20:00Z', true],
  ['over midnight, begun the day before', window(saturday, '21', '6'), '2026-05-01T20:00Z', false],
  ['after sunset', sun('sunSet', '+'), '2026-05-01T20:00Z', true],
  ['after sunset, at noon', sun('sunSet', '+'), '2026-05-01T10:00Z', false],
  ['before sunrise', sun('sunRise', '-'), '2026-05-01T02:00Z', true],
  ['before sunrise, on another day', sun('sunRise', '-', saturday), '2026-05-01T02:00Z', false],
])('%s', (_, condition, time, expected) => {
  expect(isMet(condition, Date.parse(time), () => undefined)).toBe(expected);
});

test('a lamp is red only while it shows its colour', () => {
  const isMetBy = (state?: object) => isMet(isRed, 0, () => state as never);
  const states = [
    { status: 'on', color: red, mode: 'rgb' },
    { status: 'on', color: red, mode: 'cct' },
    undefined,
  ];
  expect(states.map(isMetBy)).toEqual([true, false, false]);
});
