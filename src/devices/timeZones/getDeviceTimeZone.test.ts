import { expect, it, vi } from 'vitest';
import { getDeviceTimeZone } from './getDeviceTimeZone';

const phone = vi.hoisted(() => ({ zone: '' }));
vi.mock('#/platform/timeZone', () => ({ getTimeZone: () => phone.zone }));

it.each([
  ['Europe/Berlin', 'CET-1CEST,M3.5.0,M10.5.0/3'],
  ['Europe/Kyiv', 'EET-2EEST,M3.5.0/3,M10.5.0/4'],
  ['Pacific/Kanton', '<GMT+13>-13'],
  ['America/New_York', 'EST5EDT,M3.2.0,M11.1.0'],
  ['America/New York', 'EST5EDT,M3.2.0,M11.1.0'],
  ['Asia/Kathmandu', '<GMT+5>-5'],
  ['Antarctica/Troll', '0'],
  ['UTC', 'CET-1CEST,M3.5.0,M10.5.0/3'],
  ['constructor', 'CET-1CEST,M3.5.0,M10.5.0/3'],
])('tells a device in %s "%s"', (zone, rule) => {
  phone.zone = zone;
  expect(getDeviceTimeZone()).toBe(rule);
});
