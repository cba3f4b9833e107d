import { describe, expect, it } from 'vitest';
import { getStatusText } from './useWorkingStatus';
import { getShownFault } from './vacuumFaults';

describe('if a vacuum reports', () => {
  it.each([
    ['several faults, the first one is shown', { faults: ['FAULT_BUMPER', 'FAULT_CLIFF'], shown: 'bumper' }],
    // Every JavaScript object has a "constructor", which must not be taken for a known fault.
    ['an unknown fault, it is shown as unknown', { faults: ['constructor'], shown: 'unknown' }],
    ['that it has no fault, none is shown', { faults: ['FAULT_NONE'], shown: undefined }],
    ['an empty list of faults, none is shown', { faults: [], shown: undefined }],
    ['no list of faults, none is shown', { faults: undefined, shown: undefined }],
  ])('%s', (_, { faults, shown }) => {
    expect(getShownFault(faults)).toBe(shown);
  });
});

describe('a vacuum is shown as', () => {
  // The working statuses that a vacuum reports.
  const CLEANING = 3;
  const CLEANING_EDGES = 7;
  const DOCKING = 10;
  const CHARGING = 12;
  const CHARGED = 13;
  const ERROR = 14;

  // Some vacuums keep the status of their last cleaning. The field `cleaning` shows whether they are still cleaning.
  it.each([
    ['cleaning while it cleans', { status: CLEANING, cleaning: 'on', text: 'cleaning' }],
    [
      'cleaning while it cleans along the walls',
      { status: CLEANING_EDGES, cleaning: 'on', text: 'cleaning' },
    ],
    ['standing by after it has stopped cleaning', { status: CLEANING, cleaning: 'off', text: 'standby' }],
    ['docking on its way to the dock', { status: DOCKING, cleaning: 'off', text: 'docking' }],
    ['charging in its dock', { status: CHARGING, cleaning: 'off', text: 'charging' }],
    ['standing by when it is fully charged', { status: CHARGED, cleaning: 'off', text: 'standby' }],
    ['faulty if it reports an error, even while it cleans', { status: ERROR, cleaning: 'on', text: 'error' }],
    [
      'standing by until it has reported anything',
      { status: undefined, cleaning: undefined, text: 'standby' },
    ],
  ])('%s', (_, { status, cleaning, text }) => {
    expect(getStatusText(status, cleaning)).toBe(text);
  });
});
