import { getAccountToken } from '#/core/account/accountSlice';
import { areDifferentRecords, type RecordTimes } from '#/core/changeTimes';
import { isDeepEqual } from '#/core/isDeepEqual';
import { RequestFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { findNumberFor, isTaken } from './freeNumbers';
import { findChangesOfList } from './ownChanges';
import { getSettingsSync, settingsSyncActions } from './settingsSyncSlice';
import { homeSync, makeOthersRead, saveHome } from './sharedLists';

interface Change<R> {
  token: string;
  before: R | undefined;
  after: R | undefined;
}

/**
 * Changes one record of a list whose change times are saved separately, with the home's settings. The change time is
 * saved first, so that no phone takes the new version for an old one. Returns the record as it was saved. The record
 * gets a new number if another phone was creating one with the same number.
 */
export async function saveSeparately<R extends { id: string | number }>(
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
  let isTimeSaved = false;
  const saveTime = async () => {
    if (saved && !before && isTaken(name, saved.id)) saved = { ...saved, id: findNumberFor(saved) };
    former = readTimes();
    note(before, saved, { isAhead: true });
    noted = readTimes();
    await saveHome(token, undefined, true);
    isTimeSaved = true;
  };
  /** Whether another phone has reported in the meantime that it is creating a record with the same number. */
  const isOthers = () => !before && areDifferentRecords(noted ?? {}, readTimes() ?? {});
  try {
    do {
      noted = undefined;
      await (name === 'automations' ? saveTime() : homeSync.change(saveTime)).catch((error) => {
        // If the cloud refuses the change time, it may still accept the record. The time is then saved later.
        if (!noted) throw error;
      });
      if (!isOthers()) await save(saved);
    } while (isOthers());
    return saved;
  } catch (error) {
    const isRefused = !(error instanceof RequestFailure) || error.answer !== undefined;
    // The cloud may still accept the change after this phone has given up.
    if (!isRefused) makeOthersRead();
    const isLatest = noted && isDeepEqual(noted, readTimes());
    if (!isLatest || getAccountToken(getState()) !== token) throw error;
    // Nobody else knows of the change yet, so its time can be forgotten.
    if (isRefused && !isTimeSaved)
      dispatch(settingsSyncActions.forget({ name, id: (saved ?? before)!.id, former }));
    // Undo every failed creation, so that its number is free again. Undo a removal only if it was refused: without an
    // answer, it may have arrived.
    else if (!before || (!saved && isRefused)) note(saved, before, { isDerived: true });
    throw error;
  }
}
