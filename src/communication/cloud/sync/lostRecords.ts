import { getAccountToken } from '#/core/account/accountSlice';
import { isGone, type ListTimes } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { ageOf, LONGEST_PAUSE, MS_IN_A_MINUTE } from '#/core/time';
import { getAllEffects, holdsSavedEffects } from '#/devices/effects/effectsSlice';
import { homeLists, type KeptName, listNames, type Times, WHOLE } from '../document/homeLists';
import type { SettingsPart } from '../document/settingsDocument';
import { completeSettings, idOf, type Placed, placesOf, putBack } from '../document/settingsRecords';
import { readTimes } from './readTimes';
import { getSettingsSync, MEMORY_MS } from './settingsSyncSlice';

/*
 * Phones tell what they remove. A cloud that keeps the times of that, and all the same lacks more records than somebody
 * may have removed who knows none, has lost them: its database is being moved, or a list ends early. Mostly that is over
 * with the next answer. So this one counts as a failed read, and nobody takes the rest for the whole home and saves it:
 * the devices' keys would be gone. If the cloud stands by it, this phone gives back what it has.
 */

const FEW = 2;

/** So long the cloud has to stand by its answer. With the effects, what it lacks is lost then. */
const patience = { settings: MS_IN_A_MINUTE / 2, effects: 2 * MS_IN_A_MINUTE };

/** Since when the cloud has answered so, and when it did so last. */
const doubts = new Map<string, { since: number; last: number }>();

/** Fails for a list that is too short, until the cloud has stood by it. */
function doubt(what: keyof typeof patience, isShort: boolean): void {
  const { since, last } = doubts.get(what) ?? { since: 0, last: 0 };
  if (!isShort) return void doubts.delete(what);
  const now = Date.now();
  // Nobody has asked while the phone was asleep.
  const first = ageOf(last) < 2 * LONGEST_PAUSE ? since : now;
  doubts.set(what, { since: first, last: now });
  if (ageOf(first) < patience[what]) throw new Error(`The cloud answered without a part of the ${what}`);
}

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

/** Whether the times tell of any record that nobody has removed. */
const tellOfRecords = (times: Times): boolean =>
  listNames.some((name) =>
    Object.values(times[name] ?? {}).some((record) => !isGone(record, record.removed)),
  );

/** The cloud's answer about the settings, with what it has lost for good. */
export function restoreLost(accountToken: string, answer: Record<string, unknown>): Record<string, unknown> {
  const state = getState();
  if (getAccountToken(state) !== accountToken) return answer;
  const { keepsTimes, readAt } = getSettingsSync(state);
  const { times, ...configuration } = isRecord(answer.configuration) ? answer.configuration : {};
  const told = readTimes(times);
  const lists = listNames.flatMap((name) => {
    const theirs = answer[name];
    return Array.isArray(theirs) ? { name, theirs } : [];
  });
  const isEmpty = lists.every(({ theirs }) => theirs.length === 0);
  // This phone has yet to see the home.
  if (readAt === 0) doubt('settings', isEmpty && tellOfRecords(told));
  // After so long, others may have forgotten what they have removed.
  if (ageOf(readAt) > MEMORY_MS || !(times || keepsTimes)) return answer;

  const mine = completeSettings(
    accountToken,
    mapEntries(homeLists, ({ select }) => select(state)) as SettingsPart,
  );
  const lost = lists.map(({ name, theirs }) => findLost(name, theirs, mine[name]!, told[name]));
  const lostDevices = lost[lists.findIndex(({ name }) => name === 'devices')]!;
  const isShort = isEmpty ? lost.flat().length > 0 : Boolean(times) && lostDevices.length > FEW;
  doubt('settings', isShort);
  if (!isShort) return answer;
  const whole = lists.map(({ name, theirs }, index) => [name, putBack(theirs, lost[index])]);
  // Its times may be those of changes that this phone has never seen.
  return { ...answer, configuration, ...Object.fromEntries(whole) };
}

/** Fails for a list that has lost some effects. If the cloud stands by it, their maker has withdrawn them. */
export function doubtEffects(list: readonly unknown[]): void {
  const state = getState();
  // Those of the phone's last user are nobody's.
  const lost = holdsSavedEffects(state) ? findLost('effects', list, getAllEffects(state)) : [];
  doubt('effects', lost.length > FEW);
}
