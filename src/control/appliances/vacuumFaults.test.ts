import { describe, expect, it } from 'vitest';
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
