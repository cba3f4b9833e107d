import { expect, it } from 'vitest';
import { getWifiStrength } from './wifiStrength';

// The first boards (revision 1) report a level from 0 to 255, and all later ones report dBm.
it.each([
  { revision: '1', signal: 196, strength: 'excellent' },
  { revision: '1', signal: 195, strength: 'good' },
  { revision: '1', signal: 128, strength: 'good' },
  { revision: '1', signal: 127, strength: 'ok' },
  { revision: '1', signal: 64, strength: 'ok' },
  { revision: '1', signal: 63, strength: 'bad' },
  { revision: '2', signal: -49, strength: 'excellent' },
  { revision: '2', signal: -50, strength: 'good' },
  { revision: '2', signal: -59, strength: 'good' },
  { revision: '2', signal: -60, strength: 'ok' },
  { revision: '2', signal: -69, strength: 'ok' },
  { revision: '2', signal: -70, strength: 'bad' },
  { revision: undefined, signal: -49, strength: 'excellent' }, // counts as a later board
])('a signal of $signal on a board of revision $revision is $strength', ({ revision, signal, strength }) => {
  expect(getWifiStrength(signal, revision)).toBe(strength);
});
