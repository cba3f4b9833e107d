import { afterEach, expect, it, vi } from 'vitest';
import { getTimeZone } from '#/platform/timeZone';
import { readTimezone } from '../../../simulated-home/timezone';
import { timezoneMappings } from './timezoneMappings';

/*
 * The list has the rule of each time zone, in POSIX format. If several time zones have the same rule, the app uses the
 * first one. Some are outdated, because their governments have introduced other rules.
 */

afterEach(() => vi.unstubAllEnvs());

it('every time zone that a phone can have is in the list', () => {
  const missing = Intl.supportedValuesOf('timeZone').filter((timeZone) => {
    vi.stubEnv('TZ', timeZone);
    return !Object.hasOwn(timezoneMappings, getTimeZone());
  });

  expect(missing).toEqual([]);
});

it('no outdated time zone is listed before one that still follows the rule', () => {
  const rules = new Set(Object.values(timezoneMappings));
  for (const rule of rules) {
    const timeZones = Object.keys(timezoneMappings).filter((name) => timezoneMappings[name] === rule);
    const firstUpToDate = timeZones.find((timeZone) => followsRule(timeZone, rule));

    if (firstUpToDate) expect(timeZones[0], `the first time zone for ${rule}`).toBe(firstUpToDate);
  }
});

/** Whether clocks in the time zone show the time that the rule says, in the middle of each month. */
function followsRule(timeZone: string, rule: string): boolean {
  const isMisspelt = timeZone.includes(' '); // some phones write "America/New York"
  if (isMisspelt) return false;
  const utcOffset = readTimezone(rule);
  const months = Array.from({ length: 12 }, (_, month) => Date.UTC(2026, month, 15));
  return months.every((time) => formatTime(time, timeZone) === formatTime(time + utcOffset(time), 'UTC'));
}

function formatTime(time: number, timeZone: string): string {
  return new Intl.DateTimeFormat('en', { timeZone, dateStyle: 'short', timeStyle: 'short' }).format(time);
}
