import { expect, it } from 'vitest';
import { getWifiStrength } from './wifiStrength';

it.each([
  { signal: 196, strength: 'excellent' },
  { signal: 195, strength: 'good' },
  { signal: 128, strength: 'good' },
  { signal: 127, strength: 'ok' },
  { signal: 64, strength: 'ok' },
  { signal: 63, strength: 'bad' },
])('a level of $signal on the first boards is $strength', ({ signal, strength }) => {
  expect(getWifiStrength(signal, '1')).toBe(strength);
});

// All later boards report dBm.
it.each([
  { signal: -49, strength: 'excellent' },
  { signal: -50, strength: 'good' },
  { signal: -59, strength: 'good' },
  { signal: -60, strength: 'ok' },
  { signal: -69, strength: 'ok' },
  { signal: -70, strength: 'bad' },
])('$signal dBm on a later board is $strength', ({ signal, strength }) => {
  expect(getWifiStrength(signal, '2')).toBe(strength);
});

it('a board whose revision is unknown counts as a later one', () => {
  expect(getWifiStrength(-49, undefined)).toBe('excellent');
});
