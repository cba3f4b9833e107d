import { afterEach, expect, it, vi } from 'vitest';
import { getTimeZone } from '#/platform/timeZone';
import { getDeviceTimeZone } from './getDeviceTimeZone';
import { timezoneMappings } from './timezoneMappings';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['Europe/Berlin', 'CET-1CEST,M3.5.0,M10.5.0/3'],
  ['America/New_York', 'EST5EDT,M3.2.0,M11.1.0'],
  ['America/New York', 'EST5EDT,M3.2.0,M11.1.0'],
  ['Asia/Kathmandu', '<GMT+5>-5'],
  ['Antarctica/Troll', '0'],
  ['Mars/Olympus_Mons', 'CET-1CEST,M3.5.0,M10.5.0/3'],
  ['constructor', 'CET-1CEST,M3.5.0,M10.5.0/3'],
])('maps %s to "%s"', (zone, rule) => {
  expect(getDeviceTimeZone(zone)).toBe(rule);
});

it.each([
  ['UTC', 'GMT0'],
  ['Etc/UTC', 'GMT0'],
  ['Atlantic/Reykjavik', 'GMT0'],
  ['Africa/Accra', 'GMT0'],
  ['Asia/Calcutta', 'IST-5'],
  ['Asia/Kolkata', 'IST-5'],
  ['Europe/Kiev', 'EET-2EEST,M3.5.0/3,M10.5.0/4'],
  ['Europe/Kyiv', 'EET-2EEST,M3.5.0/3,M10.5.0/4'],
  ['Pacific/Kanton', '<GMT+13>-13'],
  ['America/Santiago', 'CLT4CLST,M9.1.6/24,M4.1.6/24'],
])('a device set up with a phone in %s gets the rule "%s"', (zone, rule) => {
  vi.stubEnv('TZ', zone);
  expect(getDeviceTimeZone()).toBe(rule);
});

it('every time zone of a phone has a rule', () => {
  const without = Intl.supportedValuesOf('timeZone').filter((zone) => {
    vi.stubEnv('TZ', zone);
    return !Object.hasOwn(timezoneMappings, getTimeZone());
  });
  expect(without).toEqual([]);
});
