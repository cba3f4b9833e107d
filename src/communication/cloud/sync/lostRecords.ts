import { getAccountToken } from '#/core/account/accountSlice';
import { type ListTimes, wasRemoved } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { getAllEffects, hasSavedEffects } from '#/devices/effects/effectsSlice';
import {
  homeLists,
  listNames,
  type SyncedListName,
  syncedLists,
  type Times,
  WHOLE,
} from '../document/homeLists';
import type { SettingsPart } from '../document/settingsDocument';
import { completeSettings, idOf, type Placed, placesOf, putBack } from '../document/settingsRecords';
import { failUntilConfirmed } from './failUntilConfirmed';
import { readTimes } from './readTimes';
import { getSettingsSync, latestUserChange, MEMORY_MS } from './settingsSyncSlice';

/*
 * Detects records that the cloud has lost, for example because of a database migration or a truncated list.
 *
 * Phones save the time of each removal. So if a record is missing and the cloud has no time for its removal, the cloud
 * has probably lost it. A few missing records are accepted, because a client that saves no times may have removed them.
 *
 * Usually, the next answer is complete again, so an incomplete one is rejected at first (`failUntilConfirmed.ts`). If a
 * phone accepted it as the whole home and saved that, the devices' keys would be lost. If the cloud keeps giving the
 * same answer, this phone restores the records that it has.
 */

const FEW = 2;

/** Whether removals since that time are still remembered. */
const isRemembered = (time: number): boolean => ageOf(time) <= MEMORY_MS;

/** Whether the record came from the cloud or was saved there. */
export function isSaved(name: SyncedListName, record: object): boolean {
  const isFlagged = 'onBoardingError' in record && Boolean(record.onBoardingError);
  const unsaved = getSettingsSync(getState()).unsaved[name] ?? {};
  return !isFlagged && ownEntry(unsaved, idOf(name, record))?.[WHOLE] === undefined;
}

/** Returns this phone's records that the cloud once had and now lacks, although nobody has reported their removal. */
function findMissing(
  name: SyncedListName,
  theirs: readonly unknown[],
  mine: readonly unknown[],
  reportedTimes: ListTimes = {},
): Placed[] {
  const known = getSettingsSync(getState()).times[name] ?? {};
  const there = new Set(theirs.map((entry) => idOf(name, entry)));
  return placesOf(mine, (entry) => {
    const id = idOf(name, entry);
    const isRemoved = wasRemoved(ownEntry(known, id) ?? {}, ownEntry(reportedTimes, id)?.removed);
    return !there.has(id) && !isRemoved && isRecord(entry) && isSaved(name, entry);
  });
}

/**
 * Counts the missing records that the cloud has lost. Records with changes that the cloud may not have yet don't count,
 * because they are uploaded anyway.
 */
function countLost(name: SyncedListName, missing: readonly Placed[], reportedTimes: ListTimes = {}): number {
  const known = getSettingsSync(getState()).times[name] ?? {};
  const latest = (times: ListTimes, id: string) =>
    latestUserChange(syncedLists[name], ownEntry(times, id) ?? {});
  const ids = missing.map(({ entry }) => idOf(name, entry));
  return ids.filter((id) => latest(known, id) <= latest(reportedTimes, id)).length;
}

/**
 * Whether the home should have any records, according to the change times. Ignores automations: their times are saved
 * first, and saving the automation itself may fail.
 */
const hasExistingRecords = (times: Times): boolean =>
  listNames.some(
    (name) =>
      name !== 'automations' &&
      Object.values(times[name] ?? {}).some((record) => !wasRemoved(record, record.removed)),
  );

/**
 * Returns the cloud's settings, and restores the records that the cloud has lost. Throws until the cloud has given the
 * same answer for a while, because the next one may be complete again.
 */
export function restoreLost(accountToken: string, answer: Record<string, unknown>): Record<string, unknown> {
  const state = getState();
  if (getAccountToken(state) !== accountToken) return answer;
  const { keepsTimes, readAt, times: known } = getSettingsSync(state);
  const { times, ...configuration } = isRecord(answer.configuration) ? answer.configuration : {};
  // If the answer has no change times, this phone's are used. They cover everything that this phone has saved in the
  // cloud.
  const reportedTimes = times ? readTimes(times) : known;
  const mine = completeSettings(
    accountToken,
    mapEntries(homeLists, ({ select }) => select(state)) as SettingsPart,
  );
  const lists = listNames.flatMap((name) => {
    const theirs = answer[name];
    if (!Array.isArray(theirs)) return [];
    const missing = findMissing(name, theirs, mine[name]!, reportedTimes[name]);
    return { name, theirs, missing, lost: countLost(name, missing, reportedTimes[name]) };
  });
  const isEmpty = lists.every(({ theirs }) => theirs.length === 0);
  // Before the first read, only the change times can show that records are missing.
  if (readAt === 0) failUntilConfirmed('settings', isEmpty && hasExistingRecords(reportedTimes));
  if (!isRemembered(readAt) || !(times || keepsTimes)) return answer;

  const isShort = isEmpty
    ? lists.some(({ name, lost }) => name !== 'automations' && lost > 0)
    : Boolean(times) && lists.some(({ name, lost }) => name === 'devices' && lost > FEW);
  failUntilConfirmed('settings', isShort);
  if (!isShort) return answer;
  const whole = lists.map(({ name, theirs, missing }) => [name, putBack(theirs, missing)]);
  // Leaves out the answer's change times, because the records that this phone has restored may be older.
  return { ...answer, configuration, ...Object.fromEntries(whole) };
}

/**
 * Whether the cloud seems to have lost some effects. If the cloud keeps giving the same answer, it is accepted, because
 * the maker has probably withdrawn these effects. `readAt` is when this phone had last read the home before it
 * requested the effects.
 */
export function lacksEffects(list: readonly unknown[], readAt: number): boolean {
  const state = getState();
  const { keepsTimes, times } = getSettingsSync(state);
  // Effects of the phone's previous user don't count.
  const mine = hasSavedEffects(state) ? getAllEffects(state) : [];
  const missing = findMissing('effects', list, mine, times.effects);
  return keepsTimes && isRemembered(readAt) && missing.length > FEW;
}
