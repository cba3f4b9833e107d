import { afterEach, describe, expect, it, vi } from 'vitest';
import { getTimeZone } from '#/platform/timeZone';
import { getDeviceTimeZone } from './getDeviceTimeZone';
import { timezoneMappings } from './timezoneMappings';

/*
 * Devices don't know the names of time zones. Each gets a rule instead: "CET-1CEST,M3.5.0,M10.5.0/3" is one hour ahead
 * of UTC (which is written as -1), with summer time from the last Sunday in March to the last Sunday in October. The
 * firmware needs exactly these rules, even where they are inaccurate.
 */

const CENTRAL_EUROPE = 'CET-1CEST,M3.5.0,M10.5.0/3';

describe('the rule of a time zone', () => {
  it.each([
    ['has its summer time', { timeZone: 'America/New_York', rule: 'EST5EDT,M3.2.0,M11.1.0' }],
    ['can be found by a name with a space', { timeZone: 'America/New York', rule: 'EST5EDT,M3.2.0,M11.1.0' }],
    ['has only whole hours, not 5:45', { timeZone: 'Asia/Kathmandu', rule: '<GMT+5>-5' }],
    ['is only a zero for a station in Antarctica', { timeZone: 'Antarctica/Troll', rule: '0' }],
  ])('%s', (_, { timeZone, rule }) => {
    expect(getDeviceTimeZone(timeZone)).toBe(rule);
  });

  it('is that of Central Europe for Berlin', () => {
    expect(getDeviceTimeZone('Europe/Berlin')).toBe(CENTRAL_EUROPE);
  });

  it.each([
    'Mars/Olympus_Mons',
    'constructor', // a name that every object has in JavaScript
  ])('is that of Central Europe for the unknown time zone "%s"', (timeZone) => {
    expect(getDeviceTimeZone(timeZone)).toBe(CENTRAL_EUROPE);
  });
});

describe('the rule for the phone’s time zone', () => {
  afterEach(() => vi.unstubAllEnvs());

  it.each([
    ['UTC', 'GMT0'],
    ['Etc/UTC', 'GMT0'],
    ['Atlantic/Reykjavik', 'GMT0'],
    ['Africa/Accra', 'GMT0'],
    ['Pacific/Kanton', '<GMT+13>-13'],
    ['America/Santiago', 'CLT4CLST,M9.1.6/24,M4.1.6/24'],
  ])('for %s is "%s"', (timeZone, rule) => {
    vi.stubEnv('TZ', timeZone);
    expect(getDeviceTimeZone()).toBe(rule);
  });

  it.each([
    ['Asia/Calcutta', 'Asia/Kolkata', 'IST-5'],
    ['Europe/Kiev', 'Europe/Kyiv', 'EET-2EEST,M3.5.0/3,M10.5.0/4'],
  ])('is the same for the old name %s and the new name %s', (oldName, newName, rule) => {
    vi.stubEnv('TZ', oldName);
    expect(getDeviceTimeZone()).toBe(rule);
    vi.stubEnv('TZ', newName);
    expect(getDeviceTimeZone()).toBe(rule);
  });

  it('exists for every time zone that a phone can have', () => {
    // `getDeviceTimeZone` would hide a missing rule, since it returns that of Central Europe instead.
    const withoutRule = Intl.supportedValuesOf('timeZone').filter((timeZone) => {
      vi.stubEnv('TZ', timeZone);
      return !Object.hasOwn(timezoneMappings, getTimeZone());
    });
    expect(withoutRule).toEqual([]);
  });
});
