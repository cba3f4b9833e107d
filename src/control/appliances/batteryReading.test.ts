import { describe, expect, it } from 'vitest';
import type { ConnectionStatus } from '#/communication/connections/connection';
import { readBattery, readGroupBattery } from './batteryReading';

// The working statuses of a vacuum in its dock.
const CHARGING = 11;
const CHARGED = 13;

const withTime = { connectionStatus: 'connected', isApproximatelyTimeVisible: true } as const;
const withoutTime = { ...withTime, isApproximatelyTimeVisible: false };

describe('a charging vacuum', () => {
  it.each([
    { battery: 62, text: '62 % - ca. 1 h 54 min.' },
    { battery: 95, text: '95 % - ca. 15 min.' },
    { battery: 99.7, text: '99 % - ca. 1 min.' },
    { battery: 100, text: '100 %' },
    { battery: 1, text: '1 % - ca. 4 h 57 min.' },
    { battery: '79', text: '79 % - ca. 1 h 3 min.' },
    // Whole hours aren't shown.
    { battery: 80, text: '80 %' },
    // Until the vacuum reports a level, 10 % is assumed.
    { battery: null, text: '10 % - ca. 4 h 30 min.' },
  ])('at $battery percent is shown as "$text"', ({ battery, text }) => {
    expect(readBattery({ battery, workingstatus: CHARGING }, withTime).text).toBe(text);
  });

  it('shows only its level on a tile', () => {
    expect(readBattery({ battery: 62, workingstatus: CHARGING }, withoutTime).text).toBe('62 %');
  });
});

it('a vacuum that has finished charging counts as full, whatever level it reports', () => {
  expect(readBattery({ battery: 97, workingstatus: CHARGED }, withTime).level).toBe(100);
});

describe('the battery is drawn', () => {
  const getVariant = (connectionStatus: ConnectionStatus | undefined, workingstatus: number) =>
    readBattery({ workingstatus }, { ...withTime, connectionStatus }).variant;

  it.each(['connected', 'connected_with_warning', undefined] as const)(
    'as charging or resting while the connection is %s',
    (status) => {
      expect(getVariant(status, CHARGING)).toBe('charging');
      expect(getVariant(status, CHARGED)).toBe('info');
    },
  );

  it('as charging or connecting while the app is connecting', () => {
    expect(getVariant('connecting', CHARGING)).toBe('charging');
    expect(getVariant('connecting', CHARGED)).toBe('connecting');
  });

  it.each(['offline', 'unreachable'] as const)('as an error while the vacuum is %s', (status) => {
    expect(getVariant(status, CHARGING)).toBe('error');
    expect(getVariant(status, CHARGED)).toBe('error');
  });
});

describe('a group of vacuums', () => {
  it.each([
    [
      'the mean level, and the time that the emptiest battery needs',
      {
        vacuums: [{ battery: 25 }, { battery: 90, workingstatus: CHARGING }],
        text: '57 % - ca. 3 h 45 min.',
      },
    ],
    [
      'no time if the emptiest battery needs exactly four hours',
      { vacuums: [{ battery: 20, workingstatus: CHARGING }, { battery: 90 }], text: '55 %' },
    ],
    ['no time if none is charging', { vacuums: [{ battery: 90, workingstatus: CHARGED }], text: '90 %' }],
    ['10 % for a vacuum without a reported level', { vacuums: [{ battery: 30 }, {}], text: '20 %' }],
    ['10 % if it is empty', { vacuums: [], text: '10 %' }],
  ])('shows %s', (_, { vacuums, text }) => {
    expect(readGroupBattery(vacuums, withTime).text).toBe(text);
  });
});
