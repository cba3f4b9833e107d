import { describe, expect, it } from 'vitest';
import type { DeviceState } from '#/communication/messages/deviceState';
import { readBattery, readGroupBattery } from './batteryReading';

// A full charge takes five hours. By design, a remaining time of whole hours isn't shown.

// The working statuses of a vacuum in its dock.
const CHARGING = 11;
const CHARGED = 13;

const view = { connectionStatus: 'connected', isApproximatelyTimeVisible: true } as const;

describe('a charging vacuum', () => {
  it.each([
    { battery: 50, text: '50 % - ca. 2 h 30 min.' },
    { battery: '79', text: '79 % - ca. 1 h 3 min.' }, // a text counts, too
    { battery: 80, text: '80 %' }, // exactly one hour, which isn't shown
    { battery: 95, text: '95 % - ca. 15 min.' },
    { battery: 99.7, text: '99 % - ca. 1 min.' }, // never 0 minutes
    { battery: 100, text: '100 %' },
    { battery: 1, text: '1 % - ca. 4 h 57 min.' },
  ])('with $battery percent is shown as $text', ({ battery, text }) => {
    expect(readBattery({ battery, workingstatus: CHARGING }, view).text).toBe(text);
  });

  it('is shown without the time on a tile', () => {
    const tile = { ...view, isApproximatelyTimeVisible: false };
    expect(readBattery({ battery: 50, workingstatus: CHARGING }, tile).text).toBe('50 %');
  });
});

it('a single charged vacuum counts as full, whatever level it reports', () => {
  expect(readBattery({ battery: 97, workingstatus: CHARGED }, view).level).toBe(100);
});

describe('the icon of a vacuum', () => {
  it.each([
    { connectionStatus: 'connected', whileCharging: 'charging', whenCharged: 'info' },
    { connectionStatus: 'connected_with_warning', whileCharging: 'charging', whenCharged: 'info' },
    { connectionStatus: undefined, whileCharging: 'charging', whenCharged: 'info' },
    { connectionStatus: 'connecting', whileCharging: 'charging', whenCharged: 'connecting' },
    { connectionStatus: 'offline', whileCharging: 'error', whenCharged: 'error' },
    { connectionStatus: 'unreachable', whileCharging: 'error', whenCharged: 'error' },
  ] as const)(
    'that is $connectionStatus is $whileCharging while charging and $whenCharged when charged',
    ({ connectionStatus, whileCharging, whenCharged }) => {
      const connection = { ...view, connectionStatus };
      expect(readBattery({ workingstatus: CHARGING }, connection).variant).toBe(whileCharging);
      expect(readBattery({ workingstatus: CHARGED }, connection).variant).toBe(whenCharged);
    },
  );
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

  it('the time that its emptiest vacuum would need, as soon as any vacuum is charging', () => {
    const fuller = { battery: 90, workingstatus: CHARGING };
    expect(getText({ battery: 50 }, fuller)).toBe('70 % - ca. 2 h 30 min.');
  });

  it('no time if its emptiest vacuum needs exactly one hour', () => {
    expect(getText({ battery: 80, workingstatus: CHARGING })).toBe('80 %');
  });

  it('the reported level of a charged vacuum, not 100 %, and no time', () => {
    expect(getText({ battery: 90, workingstatus: CHARGED })).toBe('90 %');
  });
});

describe('until a level has been reported, 10 % is assumed', () => {
  it('for a charging vacuum', () => {
    const vacuum = { battery: null, workingstatus: CHARGING };
    expect(readBattery(vacuum, view).text).toBe('10 % - ca. 4 h 30 min.');
  });

  it('for a vacuum in a group', () => {
    const vacuum = {};
    expect(readGroupBattery([vacuum], view).text).toBe('10 %');
  });

  it('for a group without vacuums', () => {
    expect(readGroupBattery([], view).text).toBe('10 %');
  });
});
