import { getAccountToken } from '#/core/account/accountSlice';
import type { ListTimes } from '#/core/changeTimes';
import { describeFailure } from '#/core/requests/request';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { findNumberFor, isTaken } from './freeNumbers';
import { findChangesOfList } from './ownChanges';
import { getSettingsSync, settingsSyncActions } from './settingsSyncSlice';
import { homeExchange, saveHome } from './sharedLists';

interface Change<R> {
  token: string;
  before: R | undefined;
  after: R | undefined;
}

/**
 * Changes one record of a list that is saved apart from its times. The cloud hears of the time first, so that nobody
 * takes the new version for an old one. Answers the record as it was saved: somebody else may just be making one with
 * its number.
 */
export async function saveApart<R extends { id: string | number }>(
  name: 'automations' | 'effects',
  { token, before, after }: Change<R>,
  save: (after: R | undefined) => Promise<unknown>,
): Promise<R | undefined> {
  let saved = after;
  const note = (from: R | undefined, to: R | undefined, how: object) => {
    const changes = { [name]: findChangesOfList(name, from ? [from] : [], to ? [to] : []) };
    dispatch(settingsSyncActions.noteOwnChanges(changes, how));
  };
  const readTimes = (): ListTimes => getSettingsSync(getState()).times[name] ?? {};
  let former = readTimes();
  let noted = former;
  let isTold = false;
  const tellTime = async () => {
    if (saved && !before && isTaken(name, saved.id)) saved = { ...saved, id: findNumberFor(saved) };
    former = readTimes();
    note(before, saved, { isAhead: true });
    noted = readTimes();
    await saveHome(token, undefined, true);
    isTold = true;
  };
  try {
    await (name === 'automations' ? tellTime() : homeExchange.change(tellTime)).catch((error) => {
      // A cloud that refuses the settings may take the change, and hears the time later.
      if (noted === former || describeFailure(error).status === undefined) throw error;
    });
    await save(saved);
  } catch (error) {
    const { id } = (before ?? saved)!;
    const isRefused = describeFailure(error).status !== undefined;
    const hasNotChanged = noted !== former && sameData(noted[id], readTimes()[id]);
    if (!hasNotChanged || getAccountToken(getState()) !== token) throw error;
    // Nobody has heard of it.
    if (isRefused && !isTold) dispatch(settingsSyncActions.forget({ name, id, former: former[id] }));
    // It may have arrived all the same. What was to be made gives its number back.
    else if (!before) note(saved, before, { isConclusion: true });
    throw error;
  }
  return saved;
}
