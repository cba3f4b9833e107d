import { getAccountToken } from '#/core/account/accountSlice';
import { isRecord } from '#/core/isRecord';
import { getState } from '#/core/store/storeAccess';
import { homeLists, listNames } from '../document/homeLists';
import type { SettingsDocument } from '../document/settingsDocument';
import { idsKeptAside, readSettingsPart } from '../document/settingsRecords';
import { isSaved, restoreLost } from './lostRecords';

/** Whether the app holds anything of this user's that must have come from the cloud or reached it. */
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

/** The lists that a cloud leaves out while they are empty. The automations have a service of their own. */
const leftOutEmpty = { rooms: [], deviceGroups: [], routines: [], timers: [] };

/**
 * Reads the cloud's answer about the user's settings. One without any of them, or nothing at all, is
 * right for a new account only; a cloud that is too busy, say, has answered so to others. With the
 * devices it is the whole document, without them it says nothing about the lists that it lacks.
 */
export function readDocument(accountToken: string, answer: unknown): SettingsDocument {
  const given = answer === null || answer === '' ? {} : answer;
  const isWhole = isRecord(given) && Array.isArray(given.devices);
  const settings = readSettingsPart(
    accountToken,
    isWhole ? restoreLost(accountToken, { ...leftOutEmpty, ...given }) : given,
  );
  const isEmpty = Object.keys(settings).length === 0;
  if (isEmpty && (namesError(given) || holdsSavedRecords(accountToken)))
    throw new Error('The cloud answered without the settings');
  return { configuration: { locale: '' }, ...settings };
}
