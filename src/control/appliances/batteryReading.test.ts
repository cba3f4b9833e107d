import { expect, test } from 'vitest';
import { readBattery, readGroupBattery } from './batteryReading';

const CHARGING = 11;
const CHARGED = 13;
const view = { connectionStatus: 'connected', isApproximatelyTimeVisible: true } as const;

test.each([
  [62, '62 % - ca. 1 h 54 min.'],
  [95, '95 % - ca. 15 min.'],
  [99.7, '99 % - ca. 1 min.'],
  [100, '100 %'],
  [80, '80 %'], // exactly one hour left
  ['79', '79 % - ca. 1 h 3 min.'],
  [1, '1 % - ca. 4 h 57 min.'],
  [null, '10 % - ca. 4 h 30 min.'],
])('a charging vacuum that reports the level %j shows "%s"', (battery, text) => {
  expect(readBattery({ battery, workingstatus: CHARGING }, view).text).toBe(text);
});

test('without the estimate, only the level is shown', () => {
  const tile = { ...view, isApproximatelyTimeVisible: false };
  expect(readBattery({ battery: 62, workingstatus: CHARGING }, tile).text).toBe('62 %');
});

test.each([
  ['connected', 'charging', 'info'],
  ['connected_with_warning', 'charging', 'info'],
  ['connecting', 'charging', 'connecting'],
  ['offline', 'error', 'error'],
  ['unreachable', 'error', 'error'],
  [undefined, 'charging', 'info'],
] as const)('if %s, the battery is shown as %s while charging, else as %s', (status, charging, resting) => {
  const variant = (workingstatus: number) =>
    readBattery({ workingstatus }, { ...view, connectionStatus: status }).variant;
  expect([variant(CHARGING), variant(CHARGED)]).toEqual([charging, resting]);
});

test('a vacuum that has finished charging counts as full, whatever level it reports', () => {
  expect(readBattery({ battery: 97, workingstatus: CHARGED }, view).level).toBe(100);
});

test.each([
  [[], '10 %'],
  [[{ battery: 20, workingstatus: CHARGING }, { battery: 90 }], '55 %'], // exactly four hours for the emptiest
  [[{ battery: 25 }, { battery: 90, workingstatus: CHARGING }], '57 % - ca. 3 h 45 min.'],
  [[{ battery: 30 }, {}], '20 %'],
  [[{ battery: 90, workingstatus: CHARGED }], '90 %'],
])('a group that reports %j shows "%s"', (states, text) => {
  expect(readGroupBattery(states, view).text).toBe(text);
});
