import { afterEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { createWhiteLamp } from '../testing/deviceRecords';
import { getHomeTimeZone } from './getHomeTimeZone';

/*
 * The app shows the times of the home, even while the phone is travelling. Each device at home has stored the rule of its
 * time zone, such as "CET, with summer time from March to October". If several time zones have this rule, the app chooses
 * the first one in its list.
 */

// The rules as devices store them, in POSIX format.
const BERLIN_OR_VIENNA = 'CET-1CEST,M3.5.0,M10.5.0/3';
const ATHENS = 'EET-2EEST,M3.5.0/3,M10.5.0/4';
const LOS_ANGELES = 'PST8PDT,M3.2.0,M11.1.0';
const SANTIAGO = 'CLT4CLST,M9.1.6/24,M4.1.6/24';

afterEach(() => vi.unstubAllEnvs());

describe('if a device has the rule of the phone’s time zone,', () => {
  it('the home has the phone’s time zone', () => {
    startPhone({ timeZone: 'Europe/Vienna', deviceRules: [BERLIN_OR_VIENNA] });
    expect(getHomeTimeZone()).toBe('Europe/Vienna');
  });

  it('the home has the phone’s time zone, even if more devices have another rule', () => {
    startPhone({ timeZone: 'Europe/Athens', deviceRules: [BERLIN_OR_VIENNA, BERLIN_OR_VIENNA, ATHENS] });
    expect(getHomeTimeZone()).toBe('Europe/Athens');
  });
});

describe('if no device has the rule of the phone’s time zone,', () => {
  const timeZone = 'Africa/Nairobi'; // has no summer time, unlike all rules below

  it.each([
    ['Europe/Berlin', [BERLIN_OR_VIENNA]], // Berlin is listed before Vienna
    ['America/Los_Angeles', [LOS_ANGELES]],
    ['America/Santiago', [SANTIAGO]],
  ])('the home has the first listed time zone with the devices’ rule: %s', (homeTimeZone, deviceRules) => {
    startPhone({ timeZone, deviceRules });
    expect(getHomeTimeZone()).toBe(homeTimeZone);
  });

  it('the home has a time zone with the rule of most devices', () => {
    startPhone({ timeZone, deviceRules: [ATHENS, BERLIN_OR_VIENNA, BERLIN_OR_VIENNA] });
    expect(getHomeTimeZone()).toBe('Europe/Berlin');
  });

  it('the home keeps its last time zone if that has the devices’ rule', () => {
    startPhone({ timeZone, deviceRules: [BERLIN_OR_VIENNA] });
    const lastTimeZone = 'Europe/Vienna';
    expect(getHomeTimeZone({ known: lastTimeZone })).toBe('Europe/Vienna');
  });

  it('the home gets a new time zone if the last one lacks the devices’ rule', () => {
    startPhone({ timeZone, deviceRules: [BERLIN_OR_VIENNA] });
    const lastTimeZone = 'America/Bogota';
    expect(getHomeTimeZone({ known: lastTimeZone })).toBe('Europe/Berlin');
  });
});

describe('the phone’s time zone is used', () => {
  it('if no device has a rule', () => {
    startPhone({ timeZone: 'America/New_York', deviceRules: [undefined] });
    expect(getHomeTimeZone()).toBe('America/New_York');
  });

  it('if no known time zone has the devices’ rule', () => {
    startPhone({ timeZone: 'America/New_York', deviceRules: ['MARS-5'] });
    expect(getHomeTimeZone()).toBe('America/New_York');
  });
});

/** Starts a phone in a time zone. Its user has one device for each rule. */
function startPhone({ timeZone, deviceRules }: { timeZone: string; deviceRules: (string | undefined)[] }) {
  vi.stubEnv('TZ', timeZone);
  const store = createTestStore([devicesSlice]);
  for (const [index, timezone] of deviceRules.entries())
    store.dispatch(
      deviceActions.addDevice(createWhiteLamp(`lamp ${index}`, { onboardingComplete: true, timezone })),
    );
}
