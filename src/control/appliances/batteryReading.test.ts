import { describe, expect, it } from 'vitest';
import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceState } from '#/communication/messages/deviceState';
import { readBattery, readGroupBattery } from './batteryReading';

// What a vacuum in its dock reports as its "workingstatus".
const CHARGING = 11; // 12 means the same
const CHARGED = 13;

const view = { connectionStatus: 'connected', isApproximatelyTimeVisible: true } as const;

// A full charge takes five hours, which is three minutes for each percent.
describe('a charging vacuum', () => {
  it.each([
    { battery: 50, text: '50 % - ca. 2 h 30 min.' },
    { battery: '79', text: '79 % - ca. 1 h 3 min.' }, // a text counts, too
    { battery: 95, text: '95 % - ca. 15 min.' },
    { battery: 99.7, text: '99 % - ca. 1 min.' }, // never 0 minutes
    { battery: 100, text: '100 %' },
    { battery: 1, text: '1 % - ca. 4 h 57 min.' },
  ])('with $battery percent is shown as $text', ({ battery, text }) => {
    expect(readBattery({ battery, workingstatus: CHARGING }, view).text).toBe(text);
  });

  it.each([
    ['one hour', { battery: 80, text: '80 %' }],
    ['two hours', { battery: 60, text: '60 %' }],
  ])('is by design shown without the time if it needs exactly %s', (_, { battery, text }) => {
    expect(readBattery({ battery, workingstatus: CHARGING }, view).text).toBe(text);
  });

  it('is shown without the time on a tile', () => {
    const tile = { ...view, isApproximatelyTimeVisible: false };
    expect(readBattery({ battery: 50, workingstatus: CHARGING }, tile).text).toBe('50 %');
  });
});

describe('a charged vacuum that reports less than 100 %', () => {
  const vacuum = { battery: 90, workingstatus: CHARGED };

  it('is shown as full', () => {
    expect(readBattery(vacuum, view).level).toBe(100);
  });

  it('still counts with the reported level in a group, which shows the mean of all reports', () => {
    expect(readGroupBattery([vacuum], view).text).toBe('90 %');
  });
});

describe('the icon of a vacuum', () => {
  const getIcon = (workingstatus: number, connectionStatus: ConnectionStatus | undefined) =>
    readBattery({ workingstatus }, { ...view, connectionStatus }).variant;

  it.each(['connected', 'connected_with_warning', undefined] as const)(
    'shows whether it is charging if its connection is %s',
    (connectionStatus) => {
      expect(getIcon(CHARGING, connectionStatus)).toBe('charging');
      expect(getIcon(CHARGED, connectionStatus)).toBe('info'); // only shows the level
    },
  );

  it('shows that it is connecting, unless it is charging', () => {
    expect(getIcon(CHARGING, 'connecting')).toBe('charging');
    expect(getIcon(CHARGED, 'connecting')).toBe('connecting');
  });

  it.each(['offline', 'unreachable'] as const)('is an error while it is %s', (connectionStatus) => {
    expect(getIcon(CHARGING, connectionStatus)).toBe('error');
    expect(getIcon(CHARGED, connectionStatus)).toBe('error');
  });
});

describe('a group of vacuums is shown with', () => {
  const getText = (...vacuums: DeviceState[]) => readGroupBattery(vacuums, view).text;

  it('its mean level', () => {
    expect(getText({ battery: 60 }, { battery: 80 })).toBe('70 %');
  });

  it('the time that its emptiest vacuum needs', () => {
    const emptiest = { battery: 50, workingstatus: CHARGING };
    expect(getText(emptiest, { battery: 90 })).toBe('70 % - ca. 2 h 30 min.');
  });

  it('the time that its emptiest vacuum needs, even if only another one is charging yet', () => {
    const emptiest = { battery: 50 };
    expect(getText(emptiest, { battery: 90, workingstatus: CHARGING })).toBe('70 % - ca. 2 h 30 min.');
  });
});

describe('until a level has been reported, 10 % is assumed for', () => {
  it('a charging vacuum', () => {
    const silentVacuum = { battery: null, workingstatus: CHARGING };
    expect(readBattery(silentVacuum, view).text).toBe('10 % - ca. 4 h 30 min.');
  });

  it('a vacuum in a group', () => {
    expect(readGroupBattery([{}], view).text).toBe('10 %');
  });

  it('a group without vacuums', () => {
    expect(readGroupBattery([], view).text).toBe('10 %');
  });
});
