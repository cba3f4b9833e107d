import { afterEach, describe, expect, it, vi } from 'vitest';
import { getDeviceTimeZone } from './getDeviceTimeZone';

// Devices don't know the names of time zones. The app sends them a rule instead, in POSIX format. Rules contain the
// difference to UTC only in whole hours, and zones ahead of UTC have a minus: "IST-5" is five hours ahead.

const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';

describe('devices get the rule', () => {
  it.each([
    { rule: BERLIN, timeZone: 'Europe/Berlin' },
    { rule: 'EST5EDT,M3.2.0,M11.1.0', timeZone: 'America/New_York' },
    { rule: 'EST5EDT,M3.2.0,M11.1.0', timeZone: 'America/New York' }, // some phones write a space
    { rule: '<GMT+5>-5', timeZone: 'Asia/Kathmandu' }, // really 5:45 hours
    { rule: '0', timeZone: 'Antarctica/Troll' }, // UTC; the app leaves out the summer time
  ])('$rule for $timeZone', ({ rule, timeZone }) => {
    expect(getDeviceTimeZone(timeZone)).toBe(rule);
  });

  it.each([
    'Mars/Olympus_Mons',
    'constructor', // a name that every object has in JavaScript
  ])('of Berlin for the unknown time zone "%s"', (timeZone) => {
    expect(getDeviceTimeZone(timeZone)).toBe(BERLIN);
  });
});

describe('by default, devices get the rule of the phone’s time zone:', () => {
  afterEach(() => vi.unstubAllEnvs());

  it.each([
    { timeZone: 'America/Santiago', rule: 'CLT4CLST,M9.1.6/24,M4.1.6/24' },
    // In the next three time zones, clocks show UTC all year.
    { timeZone: 'UTC', rule: 'GMT0' },
    { timeZone: 'Africa/Accra', rule: 'GMT0' },
    { timeZone: 'Atlantic/Reykjavik', rule: 'GMT0' },
    // Phones report these under their old names, such as "Asia/Calcutta".
    { timeZone: 'Asia/Kolkata', rule: 'IST-5' },
    { timeZone: 'Europe/Kyiv', rule: 'EET-2EEST,M3.5.0/3,M10.5.0/4' },
    { timeZone: 'Pacific/Kanton', rule: '<GMT+13>-13' },
  ])('$rule for $timeZone', ({ timeZone, rule }) => {
    vi.stubEnv('TZ', timeZone);

    expect(getDeviceTimeZone()).toBe(rule);
  });
});
