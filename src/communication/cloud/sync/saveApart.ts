import { getAccountToken } from '#/core/account/accountSlice';
import { areOthers, type RecordTimes } from '#/core/changeTimes';
import { RequestFailure } from '#/core/requests/request';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { findNumberFor, isTaken } from './freeNumbers';
import { findChangesOfList } from './ownChanges';
import { getSettingsSync, settingsSyncActions } from './settingsSyncSlice';
import { askOthersToLook, homeExchange, saveHome } from './sharedLists';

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
  const readTimes = () => getSettingsSync(getState()).times[name]?.[(saved ?? before)!.id];
  let former: RecordTimes | undefined;
  let noted: RecordTimes | undefined;
  let isTold = false;
  const tellTime = async () => {
    if (saved && !before && isTaken(name, saved.id)) saved = { ...saved, id: findNumberFor(saved) };
    former = readTimes();
    note(before, saved, { isAhead: true });
    noted = readTimes();
    await saveHome(token, undefined, true);
    isTold = true;
  };
  /** Another phone may have told meanwhile that it makes one with that number, too. */
  const isOthers = () => !before && areOthers(noted ?? {}, readTimes() ?? {});
  try {
    do {
      noted = undefined;
      await (name === 'automations' ? tellTime() : homeExchange.change(tellTime)).catch((error) => {
        // A cloud that does not take the settings may take the change, and hears the time later.
        if (!noted) throw error;
      });
      if (!isOthers()) await save(saved);
    } while (isOthers());
    return saved;
  } catch (error) {
    const isRefused = !(error instanceof RequestFailure) || error.answer !== undefined;
    // The cloud may take it when this phone has given it up.
    if (!isRefused) askOthersToLook();
    const isLatest = noted && sameData(noted, readTimes());
    if (!isLatest || getAccountToken(getState()) !== token) throw error;
    // Nobody has heard of it.
    if (isRefused && !isTold)
      dispatch(settingsSyncActions.forget({ name, id: (saved ?? before)!.id, former }));
    // Without an answer it may have arrived all the same. What was to be made gives its number back.
    else if (!before || (!saved && isRefused)) note(saved, before, { isConclusion: true });
    throw error;
  }
}
