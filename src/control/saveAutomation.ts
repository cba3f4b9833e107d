import { AutomationService } from '#/communication/cloud/api/automationService';
import { keptLists } from '#/communication/cloud/sync/homeLists';
import { waitForTurn } from '#/communication/cloud/sync/inTurn';
import { areSameRecords } from '#/communication/cloud/sync/receiveList';
import { readSettings } from '#/communication/cloud/sync/settingsExchange';
import { isCurrent } from '#/communication/cloud/sync/settingsSyncSlice';
import { asSaved } from '#/communication/cloud/sync/syncSignals';
import { getAccountToken } from '#/core/account/accountSlice';
import { joinSaved } from '#/core/joinEdit';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomationById, getAutomations } from '#/devices/schedules/automationsSlice';

/** From the automation as it is stored, if it is, to what is to become of it; nothing removes it. */
export type AutomationChange = (stored: Automation | undefined) => Automation | undefined;

/** What the cloud has taken last from this phone. */
interface Upload {
  token: string;
  list: readonly Automation[];
}

let lastSave: Promise<unknown> = Promise.resolve();

/**
 * Changes one automation, first in the cloud, which runs them, then in the store; fails when the
 * cloud refuses. Every save sends the whole list, so each waits for the one before and starts from
 * what that has left.
 */
export function saveAutomation(id: string, change: AutomationChange): Promise<void> {
  const save = lastSave.then(() => saveNow(id, change));
  lastSave = save.then(sendWhatCameBetween).catch(() => {});
  return save.then(() => {});
}

async function saveNow(id: string, change: AutomationChange): Promise<Upload | undefined> {
  const token = getAccountToken(getState());
  if (isCurrent(getState()) && isLeftAlone(id, change)) return undefined;
  // What this phone has not heard of would be missing in the list, and so be deleted: a phone that is
  // closed as the cloud takes its automation tells nobody.
  await waitForTurn(() => readSettings(token));

  const automations = getAutomations(getState());
  const before = automations.find((automation) => automation.id === id);
  const saved = change(before);
  if (saved === before) return undefined;
  const others = automations.flatMap((automation) => (automation === before ? (saved ?? []) : automation));
  const list = !before && saved ? [...others, saved] : others;
  const sentAt = Date.now();
  await AutomationService.saveAutomation(token, { automations: list });
  if (getAccountToken(getState()) !== token) return undefined;
  store(id, before, saved, sentAt);
  return { token, list };
}

function isLeftAlone(id: string, change: AutomationChange): boolean {
  const stored = getAutomationById(id)(getState());
  return change(stored) === stored;
}

/** As the user's change, and nothing more than that: this phone will stand up for it. */
function store(
  id: string,
  before: Automation | undefined,
  saved: Automation | undefined,
  sentAt: number,
): void {
  const { addAutomation, updateAutomation, deleteAutomation, setAutomations } = automationActions;
  const stored = getAutomationById(id)(getState());
  const { base, result } = joinSaved(before, saved, stored, keptLists.automations);
  if (!sameData(base, stored)) {
    const { [id]: _, ...others } = getState().automations;
    dispatch(setAutomations(base ? { ...others, [id]: base } : others));
  }
  if (!result) {
    if (base) dispatch(asSaved(deleteAutomation(id), sentAt));
  } else dispatch(asSaved(base ? updateAutomation(result) : addAutomation(result), sentAt));
}

/** The upload has undone in the cloud what other phones have saved while it was on its way. */
async function sendWhatCameBetween(upload: Upload | undefined): Promise<void> {
  if (!upload) return;
  const { token } = upload;
  const isSameUser = () => getAccountToken(getState()) === token;
  for (let sent = upload.list; isSameUser(); ) {
    if (areSameRecords('automations', getAutomations(getState()), sent)) return;
    try {
      // On waking, a phone hears only the first of what was done while it slept.
      if (!isCurrent(getState())) await waitForTurn(() => readSettings(token));
      if (!isSameUser()) return;
      const automations = getAutomations(getState());
      await AutomationService.saveAutomation(token, { automations });
      sent = automations;
    } catch (error) {
      return warnS(
        'saveAutomation',
        'The cloud lacks what other phones have changed',
        describeFailure(error),
      );
    }
  }
}
