import { describe, expect, it } from 'vitest';
import type { ConnectionStatus } from '#/communication/connections/connection';
import { readBattery, readGroupBattery } from './batteryReading';

// A full charge takes five hours, which is three minutes for each missing percent. Remaining times of whole hours
// aren't shown, by design. A vacuum that has reported no level counts as 10 percent charged.

// The working statuses of a vacuum in its dock.
const CHARGING = 11;
const CHARGED = 13;

const withTime = { connectionStatus: 'connected', isApproximatelyTimeVisible: true } as const;
const withoutTime = { ...withTime, isApproximatelyTimeVisible: false };

describe('a charging vacuum', () => {
  it.each([
    { battery: 62, text: '62 % - ca. 1 h 54 min.' },
    { battery: '79', text: '79 % - ca. 1 h 3 min.' }, // a text counts, too
    { battery: 80, text: '80 %' }, // exactly one hour, which isn't shown
    { battery: 95, text: '95 % - ca. 15 min.' },
    { battery: 99.7, text: '99 % - ca. 1 min.' }, // never 0 minutes
    { battery: 100, text: '100 %' },
    { battery: 1, text: '1 % - ca. 4 h 57 min.' },
    { battery: null, text: '10 % - ca. 4 h 30 min.' },
  ])('with $battery percent is shown as "$text"', ({ battery, text }) => {
    expect(readBattery({ battery, workingstatus: CHARGING }, withTime).text).toBe(text);
  });

  it('is shown without the time on a tile', () => {
    expect(readBattery({ battery: 62, workingstatus: CHARGING }, withoutTime).text).toBe('62 %');
  });
});

it('a vacuum that has finished charging counts as full, whatever level it reports', () => {
  expect(readBattery({ battery: 97, workingstatus: CHARGED }, withTime).level).toBe(100);
});

it.each<{ connection: ConnectionStatus | undefined; charging: string; charged: string }>([
  { connection: 'connected', charging: 'charging', charged: 'info' },
  { connection: 'connected_with_warning', charging: 'charging', charged: 'info' },
  { connection: undefined, charging: 'charging', charged: 'info' },
  { connection: 'connecting', charging: 'charging', charged: 'connecting' },
  { connection: 'offline', charging: 'error', charged: 'error' },
  { connection: 'unreachable', charging: 'error', charged: 'error' },
])(
  'with the connection $connection, a charging vacuum has the icon $charging, and a charged one $charged',
  (row) => {
    const getIcon = (workingstatus: number) =>
      readBattery({ workingstatus }, { ...withTime, connectionStatus: row.connection }).variant;

    expect(getIcon(CHARGING)).toBe(row.charging);
    expect(getIcon(CHARGED)).toBe(row.charged);
  },
);

describe('a group of vacuums is shown with', () => {
  const charging = (battery: number) => ({ battery, workingstatus: CHARGING });

  it.each([
    ['its mean level', { vacuums: [{ battery: 60 }, { battery: 80 }], text: '70 %' }],
    [
      'the time that its emptiest battery needs, even if only another one is charging',
      // By design. The missing 75 percent take 3 hours and 45 minutes.
      { vacuums: [{ battery: 25 }, charging(90)], text: '57 % - ca. 3 h 45 min.' },
    ],
    [
      'no time if its emptiest battery needs exactly four hours',
      { vacuums: [charging(20), { battery: 90 }], text: '55 %' },
    ],
    // Unlike a single vacuum, a charged one counts with the level that it reports.
    ['no time if none is charging', { vacuums: [{ battery: 90, workingstatus: CHARGED }], text: '90 %' }],
    ['10 % for a vacuum that has reported no level', { vacuums: [{ battery: 30 }, {}], text: '20 %' }],
    ['10 % if it has no vacuums', { vacuums: [], text: '10 %' }],
  ])('%s', (_, { vacuums, text }) => {
    expect(readGroupBattery(vacuums, withTime).text).toBe(text);
  });
});
