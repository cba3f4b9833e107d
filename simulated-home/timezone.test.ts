import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { readMachineTimeZone, readTimezone } from './timezone.ts';

/*
 * Devices get their time zone as a POSIX rule. "CET-1CEST,M3.5.0,M10.5.0/3" is an hour ahead of UTC, with summer time from
 * the last Sunday in March until the last Sunday in October.
 */

const HOUR = 3_600_000;

it.each([
  ['CET-1CEST,M3.5.0,M10.5.0/3', 'Europe/Berlin'],
  ['EST5EDT,M3.2.0,M11.1.0', 'America/New_York'],
  ['GMT0BST,M3.5.0/1,M10.5.0', 'Europe/London'],
  ['IST-1GMT0,M10.5.0,M3.5.0/1', 'Europe/Dublin'], // here, winter time is the exception
  ['NZST-12NZDT,M9.5.0,M4.1.0/3', 'Pacific/Auckland'],
  ['EET-2EEST,M3.5.0/0,M10.5.0/0', 'Asia/Beirut'],
  ['IST-5:30', 'Asia/Kolkata'],
  ['<GMT-3>+3', 'America/Sao_Paulo'],
  ['0', 'UTC'],
])('the rule "%s" is as far ahead of UTC as %s in every hour of 2026', (rule, timeZone) => {
  const offsetByRule = readTimezone(rule);
  const expectedOffset = createUtcOffset(timeZone);

  const wrongHours: string[] = [];
  for (let time = Date.UTC(2026, 0, 1); time < Date.UTC(2027, 0, 1); time += HOUR)
    if (offsetByRule(time) !== expectedOffset(time)) wrongHours.push(new Date(time).toISOString());

  expect(wrongHours).toEqual([]);
});

describe('the time zone of this machine', () => {
  afterEach(() => {
    vi.unstubAllEnvs();
  });

  it('has the rule "GMT0" in UTC, like the app’s', () => {
    vi.stubEnv('TZ', 'UTC');

    expect(readMachineTimeZone()).toEqual({ timezone: 'GMT0', timeZoneName: 'UTC' });
  });

  it('has the rule in the system’s file for the zone', () => {
    const folder = mkdtempSync(join(tmpdir(), 'zone-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const file = join(folder, 'Kolkata');
    writeFileSync(file, 'TZif2\n\nIST-5:30\n'); // after other data, the last line is the rule
    vi.stubEnv('TZ', file);

    expect(readMachineTimeZone().timezone).toBe('IST-5:30');
  });
});

/** Returns a function that reads from a clock in the time zone how far it is ahead of UTC, in milliseconds. */
function createUtcOffset(timeZone: string) {
  const clock = new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  return (time: number) => Date.parse(`${clock.format(time)}Z`) - time; // the clock shows "2026-01-31 13:00:00"
}
