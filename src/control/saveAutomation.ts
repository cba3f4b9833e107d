import { AutomationService } from '#/communication/cloud/api/automationService';
import { waitForTurn } from '#/communication/cloud/sync/inTurn';
import { readSettings } from '#/communication/cloud/sync/settingsExchange';
import { isCurrent } from '#/communication/cloud/sync/settingsSyncSlice';
import { getAccountToken } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';

/** From the automation as it is stored, if it is, to what is to become of it; nothing removes it. */
export type AutomationChange = (stored: Automation | undefined) => Automation | undefined;

let lastSave: Promise<unknown> = Promise.resolve();

/**
 * Changes one automation, first in the cloud, which runs them, then in the store; fails when the
 * cloud refuses. Every save sends the whole list, so each waits for the one before and starts from
 * what that has left.
 */
export function saveAutomation(id: string, change: AutomationChange): Promise<void> {
  const save = lastSave.then(() => saveNow(id, change));
  lastSave = save.catch(() => {});
  return save;
}

async function saveNow(id: string, change: AutomationChange): Promise<void> {
  const token = getAccountToken(getState());
  // What other phones have added unheard would be missing in the list, and so be deleted.
  if (!isCurrent(getState())) await waitForTurn(() => readSettings(token));

  const automations = getAutomations(getState());
  const stored = automations.find((automation) => automation.id === id);
  const changed = change(stored);
  if (changed === stored) return;
  const others = automations.flatMap((automation) => (automation === stored ? (changed ?? []) : automation));
  const list = !stored && changed ? [...others, changed] : others;
  await AutomationService.saveAutomation(token, { automations: list });
  if (getAccountToken(getState()) !== token) return;

  const { addAutomation, updateAutomation, deleteAutomation } = automationActions;
  if (!changed) dispatch(deleteAutomation(id));
  else dispatch(stored ? updateAutomation(changed) : addAutomation(changed));
}
