import { getAccountToken } from '#/core/account/accountSlice';
import { isGone, type ListTimes } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { getAllEffects, holdsSavedEffects } from '#/devices/effects/effectsSlice';
import { homeLists, type KeptName, keptLists, listNames, type Times, WHOLE } from '../document/homeLists';
import type { SettingsPart } from '../document/settingsDocument';
import { completeSettings, idOf, type Placed, placesOf, putBack } from '../document/settingsRecords';
import { doubt } from './doubt';
import { readTimes } from './readTimes';
import { getSettingsSync, latestChoice, MEMORY_MS } from './settingsSyncSlice';

/*
 * Phones tell what they remove. A cloud that keeps the times of that, and all the same lacks more records than somebody
 * may have removed who knows none, has lost them: its database is being moved, or a list ends early. Mostly that is over
 * with the next answer. So this one is doubted (`doubt.ts`), and nobody takes the rest for the whole home and saves it:
 * the devices' keys would be gone. If the cloud stands by it, this phone gives back what it has.
 */

const FEW = 2;

/** Whether others still know what they have removed since then. */
const isRemembered = (time: number): boolean => ageOf(time) <= MEMORY_MS;

/** Whether the record must have come from the cloud or reached it. */
export function isSaved(name: KeptName, record: object): boolean {
  const isFlagged = 'onBoardingError' in record && Boolean(record.onBoardingError);
  const unsaved = getSettingsSync(getState()).unsaved[name] ?? {};
  return !isFlagged && ownEntry(unsaved, idOf(name, record))?.[WHOLE] === undefined;
}

/** What the cloud's list lacks of this phone's, although it has had that and nobody has told its removal. */
function findMissing(
  name: KeptName,
  theirs: readonly unknown[],
  mine: readonly unknown[],
  told: ListTimes = {},
): Placed[] {
  const known = getSettingsSync(getState()).times[name] ?? {};
  const there = new Set(theirs.map((entry) => idOf(name, entry)));
  return placesOf(mine, (entry) => {
    const id = idOf(name, entry);
    const isRemoved = isGone(ownEntry(known, id) ?? {}, ownEntry(told, id)?.removed);
    return !there.has(id) && !isRemoved && isRecord(entry) && isSaved(name, entry);
  });
}

/** How many of those it has lost. Of what was changed here since, it may not have heard, and gets that anyway. */
function countLost(name: KeptName, missing: readonly Placed[], told: ListTimes = {}): number {
  const known = getSettingsSync(getState()).times[name] ?? {};
  const latest = (times: ListTimes, id: string) => latestChoice(keptLists[name], ownEntry(times, id) ?? {});
  const ids = missing.map(({ entry }) => idOf(name, entry));
  return ids.filter((id) => latest(known, id) <= latest(told, id)).length;
}

/** Whether times tell of any record that nobody has removed. Those of an automation come first, and it may not follow. */
const tellOfRecords = (times: Times): boolean =>
  listNames.some(
    (name) =>
      name !== 'automations' &&
      Object.values(times[name] ?? {}).some((record) => !isGone(record, record.removed)),
  );

/** The cloud's answer about the settings, with what it has lost for good. */
export function restoreLost(accountToken: string, answer: Record<string, unknown>): Record<string, unknown> {
  const state = getState();
  if (getAccountToken(state) !== accountToken) return answer;
  const { keepsTimes, readAt, times: known } = getSettingsSync(state);
  const { times, ...configuration } = isRecord(answer.configuration) ? answer.configuration : {};
  // Without times, the cloud has what it has taken of this phone.
  const told = times ? readTimes(times) : known;
  const mine = completeSettings(
    accountToken,
    mapEntries(homeLists, ({ select }) => select(state)) as SettingsPart,
  );
  const lists = listNames.flatMap((name) => {
    const theirs = answer[name];
    if (!Array.isArray(theirs)) return [];
    const missing = findMissing(name, theirs, mine[name]!, told[name]);
    return { name, theirs, missing, lost: countLost(name, missing, told[name]) };
  });
  const isEmpty = lists.every(({ theirs }) => theirs.length === 0);
  // This phone has yet to see the home.
  if (readAt === 0) doubt('settings', isEmpty && tellOfRecords(told));
  if (!isRemembered(readAt) || !(times || keepsTimes)) return answer;

  const isShort = isEmpty
    ? lists.some(({ name, lost }) => name !== 'automations' && lost > 0)
    : Boolean(times) && lists.some(({ name, lost }) => name === 'devices' && lost > FEW);
  doubt('settings', isShort);
  if (!isShort) return answer;
  const whole = lists.map(({ name, theirs, missing }) => [name, putBack(theirs, missing)]);
  // Its times may be those of changes that this phone has never seen.
  return { ...answer, configuration, ...Object.fromEntries(whole) };
}

/**
 * Whether a list has lost some effects, judged by when this phone had read the home before it asked for them. If the
 * cloud stands by it, their maker has withdrawn them.
 */
export function lacksEffects(list: readonly unknown[], readAt: number): boolean {
  const state = getState();
  const { keepsTimes, times } = getSettingsSync(state);
  // Those of the phone's last user are nobody's.
  const mine = holdsSavedEffects(state) ? getAllEffects(state) : [];
  const missing = findMissing('effects', list, mine, times.effects);
  return keepsTimes && isRemembered(readAt) && missing.length > FEW;
}
