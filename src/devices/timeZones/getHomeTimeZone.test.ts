import { afterEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { readTimezone } from '../../../simulated-home/timezone';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { createWhiteLamp } from '../testing/deviceRecords';
import { getHomeTimeZone } from './getHomeTimeZone';
import { timezoneMappings } from './timezoneMappings';

/*
 * The app shows the times of the home, even while the phone is travelling. It finds the home's time zone by the devices
 * there: each has stored a rule, which says how far its clock is from UTC and when summer time begins. Several time
 * zones can have the same rule.
 */

// For example, Berlin has CET, which is 1 hour ahead of UTC (written as -1). From March (M3) to October (M10), it has CEST.
const BERLIN_OR_VIENNA = 'CET-1CEST,M3.5.0,M10.5.0/3';
const ATHENS = 'EET-2EEST,M3.5.0/3,M10.5.0/4';
const LOS_ANGELES = 'PST8PDT,M3.2.0,M11.1.0';
const SANTIAGO = 'CLT4CLST,M9.1.6/24,M4.1.6/24';

afterEach(() => vi.unstubAllEnvs());

describe('if a device has the rule of the phone’s time zone, the phone is at home,', () => {
  it('and the home has the same time zone', () => {
    startPhone({ timeZone: 'Europe/Vienna', deviceRules: [BERLIN_OR_VIENNA] });
    expect(getHomeTimeZone()).toBe('Europe/Vienna');
  });

  it('even if more devices have another rule', () => {
    startPhone({ timeZone: 'Europe/Athens', deviceRules: [BERLIN_OR_VIENNA, BERLIN_OR_VIENNA, ATHENS] });
    expect(getHomeTimeZone()).toBe('Europe/Athens');
  });
});

describe('if no device has the rule of the phone’s time zone, the home is elsewhere', () => {
  it.each([
    ['Europe/Berlin', [BERLIN_OR_VIENNA]],
    ['America/Los_Angeles', [LOS_ANGELES]],
    ['America/Santiago', [SANTIAGO]],
  ])('in a time zone with the devices’ rule: %s', (homeTimeZone, deviceRules) => {
    startPhone({ timeZone: 'Africa/Nairobi', deviceRules });
    expect(getHomeTimeZone()).toBe(homeTimeZone);
  });

  it('in a time zone with the rule of most devices', () => {
    startPhone({ timeZone: 'Africa/Nairobi', deviceRules: [ATHENS, BERLIN_OR_VIENNA, BERLIN_OR_VIENNA] });
    expect(getHomeTimeZone()).toBe('Europe/Berlin');
  });

  it('in the time zone that was used before, if it has the devices’ rule', () => {
    startPhone({ timeZone: 'America/New_York', deviceRules: [BERLIN_OR_VIENNA] });
    const usedBefore = 'Europe/Vienna';
    expect(getHomeTimeZone({ known: usedBefore })).toBe('Europe/Vienna');
  });

  it('in another time zone than before, if that one doesn’t have the devices’ rule', () => {
    startPhone({ timeZone: 'America/New_York', deviceRules: [BERLIN_OR_VIENNA] });
    const usedBefore = 'America/Bogota';
    expect(getHomeTimeZone({ known: usedBefore })).toBe('Europe/Berlin');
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

// Governments change time zones, but devices keep their rules. The app uses the first time zone that is listed for a rule,
// so this one must still follow the rule. Some rules are outdated everywhere, and any time zone can be their first.
it('no outdated time zone is listed before one that still follows the rule', () => {
  const rules = new Set(Object.values(timezoneMappings));
  for (const rule of rules) {
    const timeZones = Object.keys(timezoneMappings).filter((name) => timezoneMappings[name] === rule);
    const first = timeZones[0]!;
    const upToDate = timeZones.find((timeZone) => followsRule(timeZone, rule));
    expect(first, `the first time zone with the rule ${rule}`).toBe(upToDate ?? first);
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
  if (timeZone.includes(' ')) return false; // the list also has "America/New York", as some phones write it
  const utcOffset = readTimezone(rule);
  const months = Array.from({ length: 12 }, (_, month) => Date.UTC(2026, month, 15));
  return months.every((time) => formatTime(time, timeZone) === formatTime(time + utcOffset(time), 'UTC'));
}

function formatTime(time: number, timeZone: string): string {
  return new Intl.DateTimeFormat('en', { timeZone, dateStyle: 'short', timeStyle: 'short' }).format(time);
}
