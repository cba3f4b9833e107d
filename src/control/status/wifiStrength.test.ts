import { expect, test } from 'vitest';
import { getWifiStrength } from './wifiStrength';

test.each([
  ['1', [196, 195, 128, 127, 64, 63]],
  ['2', [-49, -50, -59, -60, -69, -70]],
  [undefined, [-49, -50, -59, -60, -69, -70]],
])('revision %s with %j has excellent, good, good, ok, ok and bad Wi-Fi', (revision, signals) => {
  const grades = signals.map((signal) => getWifiStrength(signal, revision));
  expect(grades).toEqual(['excellent', 'good', 'good', 'ok', 'ok', 'bad']);
});
