import { getAccountToken } from '#/core/account/accountSlice';
import { isDeepEqual } from '#/core/isDeepEqual';
import { isRecord } from '#/core/isRecord';
import { getState } from '#/core/store/storeAccess';
import { homeLists, listNames } from '../document/homeLists';
import type { SettingsDocument } from '../document/settingsDocument';
import { idsKeptAside, readSettingsPart } from '../document/settingsRecords';
import { isSaved, restoreLost } from './lostRecords';

/** Whether the app has any of this user's data that the cloud should have as well. */
function holdsSavedRecords(accountToken: string): boolean {
  const state = getState();
  if (getAccountToken(state) !== accountToken) return false;
  return listNames.some(
    (name) =>
      idsKeptAside(name).length > 0 || homeLists[name].select(state).some((record) => isSaved(name, record)),
  );
}

const errorFields = ['message', 'error', 'statusCode'];

const namesError = (answer: unknown): boolean =>
  isRecord(answer) && errorFields.some((field) => Boolean(answer[field]));

/**
 * The lists that some clouds leave out while they are empty. Automations don't belong here, because a separate service
 * stores them.
 */
const leftOutEmpty = { rooms: [], deviceGroups: [], routines: [], timers: [] };

/**
 * If the cloud's answer contains the devices, it is complete, and missing lists are empty. Otherwise, missing lists are
 * unknown. An answer without any data is right for a new account, but may also come from an overloaded cloud. So this
 * throws if the app already has data that the user saved in the cloud.
 */
export function readDocument(accountToken: string, answer: unknown): SettingsDocument {
  const given = answer === null || answer === '' ? {} : answer;
  const isWhole = isRecord(given) && Array.isArray(given.devices);
  const settings = readSettingsPart(
    accountToken,
    isWhole ? restoreLost(accountToken, { ...leftOutEmpty, ...given }) : given,
  );
  const isEmpty = !isWhole && Object.values(settings).every((list) => isDeepEqual(list, []));
  if (isEmpty && (namesError(given) || holdsSavedRecords(accountToken)))
    throw new Error("The cloud's response contains no settings");
  return { configuration: { locale: '' }, ...settings };
}
