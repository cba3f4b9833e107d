import { afterEach, describe, expect, it, vi } from 'vitest';
import { getDeviceTimeZone } from './getDeviceTimeZone';

// Devices don't know the names of time zones. The app sends them a rule instead, in POSIX format.
const RULES = {
  Berlin: 'CET-1CEST,M3.5.0,M10.5.0/3',
  'New York': 'EST5EDT,M3.2.0,M11.1.0',
  Chile: 'CLT4CLST,M9.1.6/24,M4.1.6/24',
  Kyiv: 'EET-2EEST,M3.5.0/3,M10.5.0/4',
  India: 'IST-5',
  Kanton: '<GMT+13>-13',
  '5 hours ahead of UTC': '<GMT+5>-5',
  UTC: 'GMT0',
  'UTC, written as 0': '0',
};

describe('devices get the rule', () => {
  it.each([
    { rule: 'Berlin', timeZone: 'Europe/Berlin' },
    { rule: 'New York', timeZone: 'America/New_York' },
    { rule: 'New York', timeZone: 'America/New York' }, // some phones write a space
    { rule: '5 hours ahead of UTC', timeZone: 'Asia/Kathmandu' }, // really 5:45 hours, but devices need whole hours
    // Only this zone has the rule "0". The app leaves out its summer time, which is two hours ahead.
    { rule: 'UTC, written as 0', timeZone: 'Antarctica/Troll' },
  ] as const)('"$rule" for $timeZone', ({ rule, timeZone }) => {
    expect(getDeviceTimeZone(timeZone)).toBe(RULES[rule]);
  });

  it.each([
    'Mars/Olympus_Mons',
    'constructor', // a name that every object has in JavaScript
  ])('"Berlin" for the unknown time zone "%s"', (timeZone) => {
    expect(getDeviceTimeZone(timeZone)).toBe(RULES.Berlin);
  });
});

describe('by default, devices get the rule of the phone’s time zone:', () => {
  afterEach(() => vi.unstubAllEnvs());

  it.each([
    { timeZone: 'America/Santiago', rule: 'Chile' },
    // Their clocks always show UTC.
    { timeZone: 'UTC', rule: 'UTC' },
    { timeZone: 'Etc/UTC', rule: 'UTC' },
    { timeZone: 'Atlantic/Reykjavik', rule: 'UTC' },
    { timeZone: 'Africa/Accra', rule: 'UTC' },
    // Some phones still use the old names of time zones.
    { timeZone: 'Asia/Kolkata', rule: 'India' },
    { timeZone: 'Asia/Calcutta', rule: 'India' },
    { timeZone: 'Pacific/Kanton', rule: 'Kanton' },
    { timeZone: 'Pacific/Enderbury', rule: 'Kanton' },
    { timeZone: 'Europe/Kyiv', rule: 'Kyiv' },
    { timeZone: 'Europe/Kiev', rule: 'Kyiv' },
  ] as const)('"$rule" for $timeZone', ({ timeZone, rule }) => {
    vi.stubEnv('TZ', timeZone);

    expect(getDeviceTimeZone()).toBe(RULES[rule]);
  });
});
