import { afterEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { readTimezone } from '../../../simulated-home/timezone';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { createWhiteLamp } from '../testing/deviceRecords';
import { getHomeTimeZone } from './getHomeTimeZone';
import { timezoneMappings } from './timezoneMappings';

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
    startPhone({ timeZone: 'America/New_York', deviceRules: ['IST-5:30'] });
    expect(getHomeTimeZone()).toBe('America/New_York');
  });
});

// The app chooses the first time zone listed for a rule. Some of them are outdated, because their governments have
// introduced other rules.
it('no outdated time zone is listed before one that still follows the rule', () => {
  const rules = new Set(Object.values(timezoneMappings));
  for (const rule of rules) {
    const timeZones = Object.keys(timezoneMappings).filter((name) => timezoneMappings[name] === rule);
    const firstUpToDate = timeZones.find((timeZone) => followsRule(timeZone, rule));

    if (firstUpToDate) expect(timeZones[0], `the first time zone for ${rule}`).toBe(firstUpToDate);
  }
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
