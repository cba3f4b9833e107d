import { afterEach, expect, it, vi } from 'vitest';
import { getDeviceTimeZone } from './getDeviceTimeZone';

// Devices don't know the names of time zones. The app sends them a rule instead, in POSIX format. Rules contain the
// difference to UTC only in whole hours, and zones ahead of UTC have a minus: "IST-5" is five hours ahead.

const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';
const NEW_YORK = 'EST5EDT,M3.2.0,M11.1.0';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['of Berlin', { timeZone: 'Europe/Berlin', rule: BERLIN }],
  ['of New York', { timeZone: 'America/New_York', rule: NEW_YORK }],
  ['of New York if the phone writes its name with a space', { timeZone: 'America/New York', rule: NEW_YORK }],
  ['of Santiago', { timeZone: 'America/Santiago', rule: 'CLT4CLST,M9.1.6/24,M4.1.6/24' }],
  ['of UTC', { timeZone: 'UTC', rule: 'GMT0' }],
  ['of Accra', { timeZone: 'Africa/Accra', rule: 'GMT0' }],
  ['of Reykjavik', { timeZone: 'Atlantic/Reykjavik', rule: 'GMT0' }],
  ['of Kathmandu (5:45 hours) without the minutes', { timeZone: 'Asia/Kathmandu', rule: '<GMT+5>-5' }],
  ['of Troll without its summer time', { timeZone: 'Antarctica/Troll', rule: '0' }], // UTC
  ['of Berlin for an unknown time zone', { timeZone: 'Mars/Olympus_Mons', rule: BERLIN }],
  ['of Berlin for a name that every JavaScript object has', { timeZone: 'constructor', rule: BERLIN }],
])('devices get the rule %s', (_, { timeZone, rule }) => {
  expect(getDeviceTimeZone(timeZone)).toBe(rule);
});

it.each([
  ['Kolkata', { oldName: 'Asia/Calcutta', rule: 'IST-5' }],
  ['Kyiv', { oldName: 'Europe/Kiev', rule: 'EET-2EEST,M3.5.0/3,M10.5.0/4' }],
  ['Kanton', { oldName: 'Pacific/Enderbury', rule: '<GMT+13>-13' }],
])(
  'by default, devices get the rule of the phone’s time zone, even if it reports an old name of %s',
  (_, { oldName, rule }) => {
    vi.stubEnv('TZ', oldName);

    expect(getDeviceTimeZone()).toBe(rule);
  },
);
