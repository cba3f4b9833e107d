import { afterEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { readTimezone } from '../../../simulated-home/timezone';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { createWhiteLamp } from '../testing/deviceRecords';
import { getHomeTimeZone } from './getHomeTimeZone';
import { timezoneMappings } from './timezoneMappings';

const BERLIN_RULE = 'CET-1CEST,M3.5.0,M10.5.0/3';
const ATHENS_RULE = 'EET-2EEST,M3.5.0/3,M10.5.0/4';
const LOS_ANGELES_RULE = 'PST8PDT,M3.2.0,M11.1.0';
const SANTIAGO_RULE = 'CLT4CLST,M9.1.6/24,M4.1.6/24';

afterEach(() => vi.unstubAllEnvs());

describe('while the phone is at home', () => {
  it('the home’s time zone is the phone’s', () => {
    startPhone({ timeZone: 'Europe/Vienna', deviceRules: [BERLIN_RULE] });

    expect(getHomeTimeZone()).toBe('Europe/Vienna');
  });

  it('a few devices with another rule don’t matter', () => {
    startPhone({ timeZone: 'Europe/Athens', deviceRules: [BERLIN_RULE, BERLIN_RULE, ATHENS_RULE] });

    expect(getHomeTimeZone()).toBe('Europe/Athens');
  });
});

describe('while the phone is in another time zone', () => {
  it.each([
    ['Europe/Berlin', [BERLIN_RULE]],
    ['Europe/Berlin', [ATHENS_RULE, BERLIN_RULE, BERLIN_RULE]],
    ['America/Los_Angeles', [LOS_ANGELES_RULE]],
    ['America/Santiago', [SANTIAGO_RULE]],
  ])('the home is in %s if most devices have its rule: %j', (timeZone, deviceRules) => {
    startPhone({ timeZone: 'Africa/Nairobi', deviceRules });

    expect(getHomeTimeZone()).toBe(timeZone);
  });

  it('a known time zone is kept if it has the devices’ rule', () => {
    startPhone({ timeZone: 'America/New_York', deviceRules: [BERLIN_RULE] });

    expect(getHomeTimeZone({ known: 'Europe/Vienna' })).toBe('Europe/Vienna');
    expect(getHomeTimeZone({ known: 'America/Bogota' })).toBe('Europe/Berlin');
  });
});

describe('the phone’s time zone is used', () => {
  it.each([
    ['if no device has a rule', undefined],
    ['if no time zone has the devices’ rule', 'IST-5:30'],
  ])('%s', (_, rule) => {
    startPhone({ timeZone: 'America/New_York', deviceRules: [rule] });

    expect(getHomeTimeZone()).toBe('America/New_York');
  });
});

it('lists a time zone first that still follows the rule, if any does', () => {
  // Names with a space are duplicates for old phones.
  const timeZones = Object.keys(timezoneMappings).filter((name) => !name.includes(' '));

  for (const rule of new Set(Object.values(timezoneMappings))) {
    const candidates = timeZones.filter((name) => timezoneMappings[name] === rule);
    const isUsed = candidates.some((name) => followsRule(name, rule));
    if (isUsed) expect(followsRule(candidates[0]!, rule), `${candidates[0]} follows ${rule}`).toBe(true);
  }
});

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
  const utcOffset = readTimezone(rule);
  const months = Array.from({ length: 12 }, (_, month) => Date.UTC(2026, month, 15));
  return months.every((time) => formatTime(time, timeZone) === formatTime(time + utcOffset(time), 'UTC'));
}

function formatTime(time: number, timeZone: string): string {
  return new Intl.DateTimeFormat('en', { timeZone, dateStyle: 'short', timeStyle: 'short' }).format(time);
}
