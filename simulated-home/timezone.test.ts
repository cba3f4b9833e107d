import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { readMachineTimezone, readTimezone } from './timezone.ts';

const HOUR = 3_600_000;
const hoursOf2026 = Array.from({ length: 365 * 24 }, (_, hour) => Date.UTC(2026, 0, 1) + hour * HOUR);

test.each([
  ['CET-1CEST,M3.5.0,M10.5.0/3', 'Europe/Berlin'],
  ['EST5EDT,M3.2.0,M11.1.0', 'America/New_York'],
  ['GMT0BST,M3.5.0/1,M10.5.0', 'Europe/London'],
  ['IST-1GMT0,M10.5.0,M3.5.0/1', 'Europe/Dublin'],
  ['NZST-12NZDT,M9.5.0,M4.1.0/3', 'Pacific/Auckland'],
  ['EET-2EEST,M3.5.0/0,M10.5.0/0', 'Asia/Beirut'],
  ['IST-5:30', 'Asia/Kolkata'],
  ['<GMT-3>+3', 'America/Sao_Paulo'],
  ['0', 'UTC'],
])('reads "%s" as the time zone %s', (rule, timeZone) => {
  const format = new Intl.DateTimeFormat('en', { timeZone, dateStyle: 'short', timeStyle: 'short' });
  const inUtc = new Intl.DateTimeFormat('en', { timeZone: 'UTC', dateStyle: 'short', timeStyle: 'short' });
  const utcOffset = readTimezone(rule);
  const wrong = hoursOf2026.filter((time) => format.format(time) !== inUtc.format(time + utcOffset(time)));
  expect(wrong.map((time) => new Date(time).toISOString())).toEqual([]);
});

test('returns the same rule for UTC as the app', () => {
  vi.stubEnv('TZ', 'UTC');
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(readMachineTimezone()).toBe('GMT0');
});

test("reads the machine's rule from the system's file, not from Node's name for the zone", () => {
  const file = join(mkdtempSync(join(tmpdir(), 'zone-')), 'Kolkata');
  writeFileSync(file, 'TZif2\n\nIST-5:30\n');
  vi.stubEnv('TZ', file);
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(readMachineTimezone()).toBe('IST-5:30');
});
