/*
 * Pins down the text, level and icon that readBattery and readGroupBattery derive from reported
 * states. Each case passes a plain state together with a view, which holds the connection and
 * whether the time may be shown. The expected times rest on a full charge of 300 minutes, so they
 * change with FULL_CHARGE_TIME.
 */
import { describe, expect, it } from 'vitest';
import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceState } from '#/communication/messages/deviceState';
import { readBattery, readGroupBattery } from './batteryReading';

// What a vacuum in its dock reports as its "workingstatus".
const CHARGING = 11;
const CHARGING_DC = 12; // with direct current
const CHARGED = 13;

/**
 * The default for the tests, which copy it to change one field.
 */
const view = { connectionStatus: 'connected', isApproximatelyTimeVisible: true } as const;

// A full charge takes five hours, which is three minutes for each percent.
describe('a charging vacuum', () => {
  // The time is 300 * (100 - level) / 100, rounded down. 79 % leaves 63 minutes, which is 1 h 3
  // min. 99.7 % leaves 0.9, which is rounded down to 0 and then shown as 1.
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

  // 80 % leaves 60 minutes and 60 % leaves 120. Both have no minutes beyond the full hours, so the
  // time is omitted.
  it.each([
    ['one hour', { battery: 80, text: '80 %' }],
    ['two hours', { battery: 60, text: '60 %' }],
  ])('is by design shown without the time if it needs exactly %s', (_, { battery, text }) => {
    expect(readBattery({ battery, workingstatus: CHARGING }, view).text).toBe(text);
  });

  it('is also shown with the time if it charges with direct current', () => {
    const { text } = readBattery({ battery: 50, workingstatus: CHARGING_DC }, view);
    expect(text).toBe('50 % - ca. 2 h 30 min.');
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

  // The status CHARGED lifts the level to 100 only in readBattery. The group takes the mean of the
  // reported values, here just 90.
  it('still counts with the reported level in a group, which shows the mean of all reports', () => {
    expect(readGroupBattery([vacuum], view).text).toBe('90 %');
  });
});

describe('the battery icon', () => {
  type Row = { connection: ConnectionStatus | undefined; icon: string };
  // Leaves out the battery level, since the icon depends only on the working status and the
  // connection.
  const getIcon = (workingstatus: number, connectionStatus: ConnectionStatus | undefined) =>
    readBattery({ workingstatus }, { ...view, connectionStatus }).variant;

  // Charging takes priority over "connecting", but not over a lost connection.
  it.each<Row>([
    { connection: 'connected', icon: 'charging' },
    { connection: 'connected_with_warning', icon: 'charging' },
    { connection: undefined, icon: 'charging' },
    { connection: 'connecting', icon: 'charging' },
    { connection: 'offline', icon: 'error' },
    { connection: 'unreachable', icon: 'error' },
  ])('of a charging vacuum whose connection is $connection is $icon', ({ connection, icon }) => {
    expect(getIcon(CHARGING, connection)).toBe(icon);
  });

  // The icon "info" only shows the level.
  it.each<Row>([
    { connection: 'connected', icon: 'info' },
    { connection: 'connected_with_warning', icon: 'info' },
    { connection: undefined, icon: 'info' },
    { connection: 'connecting', icon: 'connecting' },
    { connection: 'offline', icon: 'error' },
    { connection: 'unreachable', icon: 'error' },
  ])('of a charged vacuum whose connection is $connection is $icon', ({ connection, icon }) => {
    expect(getIcon(CHARGED, connection)).toBe(icon);
  });
});

describe('a group of vacuums is shown with', () => {
  const getText = (...vacuums: DeviceState[]) => readGroupBattery(vacuums, view).text;

  // (60 + 80) / 2 is 70. Neither vacuum is charging, so no time follows.
  it('its mean level', () => {
    expect(getText({ battery: 60 }, { battery: 80 })).toBe('70 %');
  });

  // The two numbers have different sources: 70 is the mean, while the time belongs to the 50 %,
  // which lacks 150 minutes.
  it('the time that its emptiest vacuum needs', () => {
    const emptiest = { battery: 50, workingstatus: CHARGING };
    expect(getText(emptiest, { battery: 90 })).toBe('70 % - ca. 2 h 30 min.');
  });

  // One charging member is enough to show a time, and the lowest level sets it, whichever vacuum
  // that comes from.
  it('the time that its emptiest vacuum needs, even if only another one is charging yet', () => {
    const emptiest = { battery: 50 };
    expect(getText(emptiest, { battery: 90, workingstatus: CHARGING })).toBe('70 % - ca. 2 h 30 min.');
  });
});

describe('10 % is assumed for', () => {
  // The text "null" is no number, so 10 % is used, which leaves 270 minutes.
  it('a charging vacuum that has reported no level', () => {
    const { text } = readBattery({ battery: null, workingstatus: CHARGING }, view);
    expect(text).toBe('10 % - ca. 4 h 30 min.');
  });

  // The two cases take different paths: the first calculates a mean of one assumed level, the
  // second is read like a single vacuum with an empty state.
  it.each([
    ['a group whose vacuum has reported nothing', { vacuums: [{}] }],
    ['a group without vacuums', { vacuums: [] }],
  ])('%s', (_, { vacuums }) => {
    expect(readGroupBattery(vacuums, view).text).toBe('10 %');
  });
});
