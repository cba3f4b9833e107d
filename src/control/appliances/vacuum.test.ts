import { expect, it } from 'vitest';
import { getStatusText } from './useWorkingStatus';
import { getShownFault } from './vacuumFaults';

// The working statuses that a vacuum reports.
const CLEANING = 3;
const CLEANING_EDGES = 7;
const DOCKING = 10;
const CHARGING = 12;
const CHARGED = 13;
const ERROR = 14;

it.each([
  ['the first fault', { faults: ['FAULT_BUMPER', 'FAULT_CLIFF'], shown: 'bumper' }],
  ['an unknown fault as such', { faults: ['constructor'], shown: 'unknown' }],
  ['nothing if the vacuum reports that it has no fault', { faults: ['FAULT_NONE'], shown: undefined }],
  ['nothing for an empty list', { faults: [], shown: undefined }],
  ['nothing without a list', { faults: undefined, shown: undefined }],
])('shows %s', (_, { faults, shown }) => {
  expect(getShownFault(faults)).toBe(shown);
});

it.each([
  { status: CLEANING, cleaning: 'on', text: 'cleaning' },
  { status: CLEANING, cleaning: 'off', text: 'standby' },
  { status: CLEANING_EDGES, cleaning: 'on', text: 'cleaning' },
  { status: DOCKING, cleaning: 'off', text: 'docking' },
  { status: CHARGING, cleaning: 'off', text: 'charging' },
  { status: CHARGED, cleaning: 'off', text: 'standby' },
  { status: ERROR, cleaning: 'on', text: 'error' },
  { status: undefined, cleaning: undefined, text: 'standby' },
])(
  'a vacuum with the working status $status and cleaning $cleaning is shown as $text',
  ({ status, cleaning, text }) => {
    expect(getStatusText(status, cleaning)).toBe(text);
  },
);
