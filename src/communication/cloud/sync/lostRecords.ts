import { getAccountToken } from '#/core/account/accountSlice';
import { isGone, type ListTimes } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { ageOf, MS_IN_A_MINUTE } from '#/core/time';
import { getAllEffects, holdsSavedEffects } from '#/devices/effects/effectsSlice';
import { homeLists, type KeptName, listNames, WHOLE } from '../document/homeLists';
import type { SettingsPart } from '../document/settingsDocument';
import { completeSettings, idOf, type Placed, placesOf, putBack } from '../document/settingsRecords';
import { readTimes } from './readTimes';
import { getSettingsSync, MEMORY_MS } from './settingsSyncSlice';

/*
 * Phones tell what they remove. A cloud that keeps the times of that, and all the same lacks more records than somebody
 * may have removed who knows none, has lost them, be it for a moment: its database is empty, or a list ends early. Nobody
 * may take the rest for the whole home and save it, or the devices' keys would be gone.
 */

const FEW = 2;

/** Whether the record must have come from the cloud or reached it. */
export function isSaved(name: KeptName, record: object): boolean {
  const isFlagged = 'onBoardingError' in record && Boolean(record.onBoardingError);
  const unsaved = getSettingsSync(getState()).unsaved[name] ?? {};
  return !isFlagged && ownEntry(unsaved, idOf(name, record))?.[WHOLE] === undefined;
}

/** What the cloud's list lacks of this phone's, although it has had that and nobody has told its removal. */
function findLost(
  name: KeptName,
  theirs: readonly unknown[],
  mine: readonly unknown[],
  told?: ListTimes,
): Placed[] {
  const known = getSettingsSync(getState()).times[name] ?? {};
  const there = new Set(theirs.map((entry) => idOf(name, entry)));
  return placesOf(mine, (entry) => {
    const id = idOf(name, entry);
    const isRemoved = isGone(ownEntry(known, id) ?? {}, ownEntry(told ?? known, id)?.removed);
    return !there.has(id) && !isRemoved && isRecord(entry) && isSaved(name, entry);
  });
}

/** The cloud's answer about the settings. If it has lost the home or a good part of it, this phone's stands in. */
export function restoreLost(accountToken: string, answer: Record<string, unknown>): Record<string, unknown> {
  const state = getState();
  const { keepsTimes, readAt } = getSettingsSync(state);
  const isOurs = getAccountToken(state) === accountToken;
  // After so long, others may have forgotten what they have removed.
  if (!isOurs || !keepsTimes || ageOf(readAt) > MEMORY_MS) return answer;

  const mine = completeSettings(
    accountToken,
    mapEntries(homeLists, ({ select }) => select(state)) as SettingsPart,
  );
  const told = readTimes(isRecord(answer.configuration) ? answer.configuration.times : undefined);
  const lists = listNames.flatMap((name) => {
    const theirs = answer[name];
    return Array.isArray(theirs)
      ? { name, theirs, lost: findLost(name, theirs, mine[name]!, told[name]) }
      : [];
  });
  const isEmpty = lists.every(({ theirs }) => theirs.length === 0);
  const isShort = lists.some(({ name, lost }) => name === 'devices' && lost.length > FEW);
  if (!isEmpty && !isShort) return answer;
  return {
    ...answer,
    ...Object.fromEntries(lists.map(({ name, theirs, lost }) => [name, putBack(theirs, lost)])),
  };
}

const DOUBT_MS = 2 * MS_IN_A_MINUTE;
let doubtedSince = 0;

/** Fails for a list that has lost some effects. If the cloud goes on to say so, their maker has withdrawn them. */
export function doubtEffects(list: readonly unknown[]): void {
  const state = getState();
  // Those of the phone's last user are nobody's.
  const lost = holdsSavedEffects(state) ? findLost('effects', list, getAllEffects(state)) : [];
  doubtedSince = lost.length > FEW ? doubtedSince || Date.now() : 0;
  if (doubtedSince && ageOf(doubtedSince) < DOUBT_MS)
    throw new Error('The cloud answered without a part of the effects');
}
