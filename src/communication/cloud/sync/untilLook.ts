import { ageOf } from '#/core/time';
import { connectionTimes } from '../../connectionTimes';
import type { KeptName } from './homeLists';
import { claimsOf, type SettingsSyncState } from './settingsSyncSlice';

/** Timers may run out a moment early. */
const MARGIN_MS = 20;

/** Milliseconds until the cloud should be asked whether it still holds what it has taken; nothing if all is safe. */
export function untilLook(state: SettingsSyncState, names: readonly KeptName[]): number | undefined {
  const times = claimsOf(state, names).flatMap(({ takenAt }) => takenAt ?? []);
  if (times.length === 0) return undefined;
  return Math.max(0, connectionTimes.settling + MARGIN_MS - ageOf(Math.min(...times)));
}
