import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { convertMinuteToHours, getDaysRemaining } from './time';

describe('at noon on 1 March, the days that are left', () => {
  beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-01T12:00:00Z') }));
  afterEach(() => void vi.useRealTimers());

  it.each([
    ['until noon on 4 March are 3', { date: '2026-03-04T12:00:00Z', days: 3 }],
    ['are rounded', { date: '2026-03-04T02:00:00Z', days: 3 }],
    ['until a time in the past are 0', { date: Date.parse('2026-02-26T12:00:00Z'), days: 0 }],
    ['until a missing date are 0', { date: undefined, days: 0 }],
    ['until an unreadable date are 0', { date: 'soon', days: 0 }],
  ])('%s', (_, { date, days }) => {
    expect(getDaysRemaining(date)).toBe(days);
  });
});

it('189 minutes are 3 hours and 9 minutes', () => {
  expect(convertMinuteToHours(189)).toEqual({ hours: 3, minutes: 9 });
});
