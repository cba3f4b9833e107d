import { afterEach, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { readTimezone } from '../../../simulated-home/timezone';
import { deviceActions, devicesSlice } from '../devicesSlice';
import { getHomeTimeZone } from './getHomeTimeZone';
import { timezoneMappings } from './timezoneMappings';

afterEach(() => vi.unstubAllEnvs());

const [berlin, athens] = ['CET-1CEST,M3.5.0,M10.5.0/3', 'EET-2EEST,M3.5.0/3,M10.5.0/4'];
const [losAngeles, santiago] = ['PST8PDT,M3.2.0,M11.1.0', 'CLT4CLST,M9.1.6/24,M4.1.6/24'];

it.each([
  ['Europe/Vienna', [berlin], undefined, 'Europe/Vienna'],
  ['America/New_York', [berlin], undefined, 'Europe/Berlin'],
  ['America/New_York', [berlin], 'Europe/Vienna', 'Europe/Vienna'],
  ['America/New_York', [berlin], 'America/Bogota', 'Europe/Berlin'],
  ['Europe/Berlin', [losAngeles], undefined, 'America/Los_Angeles'],
  ['Europe/Athens', [berlin, berlin, athens], undefined, 'Europe/Athens'],
  ['America/New_York', [athens, berlin, berlin], undefined, 'Europe/Berlin'],
  ['Europe/Berlin', [santiago], undefined, 'America/Santiago'],
  ['America/New_York', [undefined], undefined, 'America/New_York'],
  ['America/New_York', ['IST-5:30'], undefined, 'America/New_York'],
])('for a phone in %s, devices with the rules %j and the known zone %s, home is %s', (...row) => {
  const [phone, rules, known, zone] = row;
  vi.stubEnv('TZ', phone);
  const store = createTestStore([devicesSlice]);
  for (const [index, timezone] of rules.entries())
    store.dispatch(
      deviceActions.addDevice({
        localDeviceId: String(index),
        productId: '',
        onboardingComplete: true,
        timezone,
      }),
    );
  expect(getHomeTimeZone({ known })).toBe(zone);
});

it('the first zone of each rule still follows the rule, if any zone does', () => {
  const months = Array.from({ length: 12 }, (_, month) => Date.UTC(2026, month, 15));
  const clockOf = (timeZone: string) => {
    const format = new Intl.DateTimeFormat('en', { timeZone, dateStyle: 'short', timeStyle: 'short' });
    return (time: number) => format.format(time);
  };
  const inUtc = clockOf('UTC');
  const follows = (rule: string) => {
    const utcOffset = readTimezone(rule);
    return (zone: string) => {
      const clock = clockOf(zone);
      return months.every((time) => clock(time) === inUtc(time + utcOffset(time)));
    };
  };
  const zones = Object.keys(timezoneMappings).filter((zone) => !zone.includes(' '));
  for (const rule of new Set(Object.values(timezoneMappings))) {
    const candidates = zones.filter((zone) => timezoneMappings[zone] === rule);
    if (candidates.some(follows(rule))) expect(candidates[0], rule).toSatisfy(follows(rule));
  }
});
