/*
 * Checks the choice of a vacuum's status text directly on the pure function, without rendering the
 * hook or loading translations. Each case pairs a reported status with the `cleaning` field, since
 * some statuses can't be judged without it.
 */
import { describe, expect, it } from 'vitest';
import { getStatusText } from './useWorkingStatus';

describe('a vacuum is shown as', () => {
  // The working statuses that a vacuum reports.
  const CLEANING = 3;
  const CLEANING_EDGES = 7;
  const DOCKING = 10;
  const CHARGING = 11;
  const CHARGING_DC = 12; // with direct current
  // Has no text of its own, so it ends in the standby fallback.
  const CHARGED = 13;
  // `cleaning` is only consulted for statuses that leave it open whether the vacuum moves. An
  // error isn't one of them, so "on" can't hide it.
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
    ['charging with direct current', { status: CHARGING_DC, cleaning: 'off', text: 'charging' }],
    ['standing by when it is fully charged', { status: CHARGED, cleaning: 'off', text: 'standby' }],
    ['faulty if it reports an error, even while it cleans', { status: ERROR, cleaning: 'on', text: 'error' }],
    [
      'standing by until it has reported anything',
      { status: undefined, cleaning: undefined, text: 'standby' },
    ],
  ])('%s', (_, { status, cleaning, text }) => {
    // An undefined status converts to NaN, which matches no entry and therefore also gives
    // standby.
    expect(getStatusText(status, cleaning)).toBe(text);
  });
});
