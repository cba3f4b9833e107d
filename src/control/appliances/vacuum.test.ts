import { expect, test } from 'vitest';
import { getStatusText } from './useWorkingStatus';
import { getShownFault } from './vacuumFaults';

test.each([
  [['FAULT_BUMPER', 'FAULT_CLIFF'], 'bumper'],
  [['FAULT_NONE'], undefined],
  [['constructor'], 'unknown'],
  [[], undefined],
  [undefined, undefined],
])('the faults %j are shown as %s', (errors, shown) => {
  expect(getShownFault(errors)).toBe(shown);
});

test.each([
  [3, 'on', 'cleaning'],
  [3, 'off', 'standby'],
  [7, 'on', 'cleaning'], // along the edges
  [10, 'off', 'docking'],
  [12, 'off', 'charging'],
  [13, 'off', 'standby'],
  [14, 'on', 'error'],
  [undefined, undefined, 'standby'],
])('working status %j with cleaning %j is shown as %s', (workingStatus, cleaning, text) => {
  expect(getStatusText(workingStatus, cleaning)).toBe(text);
});
