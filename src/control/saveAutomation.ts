import { AutomationService } from '#/communication/cloud/api/automationService';
import { syncedLists } from '#/communication/cloud/document/homeLists';
import { saveSeparately } from '#/communication/cloud/sync/saveSeparately';
import { homeSync, syncAutomationsToCloud } from '#/communication/cloud/sync/sharedLists';
import { asSaved } from '#/communication/cloud/sync/syncSignals';
import { getAccountToken } from '#/core/account/accountSlice';
import { isDeepEqual } from '#/core/isDeepEqual';
import { mergeSaved } from '#/core/mergeEdit';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomationById, getAutomations } from '#/devices/schedules/automationsSlice';

/**
 * Returns the new version of an automation, or undefined to remove it. `stored` is missing if the automation is new.
 */
export type AutomationChange = (stored: Automation | undefined) => Automation | undefined;

/**
 * Changes one automation in the cloud, where automations run, and then in the store. Sends the whole list, because the
 * cloud accepts nothing else. Rejects if the cloud refuses the change.
 */
export function saveAutomation(id: string, change: AutomationChange): Promise<void> {
  return homeSync.change(async (token) => {
    const automations = getAutomations(getState());
    const before = automations.find((automation) => automation.id === id);
    const saved = change(before);
    if (saved === before) return;
    const others = automations.flatMap((automation) => (automation === before ? (saved ?? []) : automation));
    const list = !before && saved ? [...others, saved] : others;
    await saveSeparately('automations', { token, before, after: saved }, () =>
      AutomationService.saveAutomation(token, { automations: list }),
    );
    if (getAccountToken(getState()) !== token) return;
    store(id, before, saved);
    syncAutomationsToCloud(list);
  });
}

/** Stores the change, merged with what other phones have changed in the meantime. */
function store(id: string, before: Automation | undefined, saved: Automation | undefined): void {
  const { addAutomation, updateAutomation, deleteAutomation, setAutomations } = automationActions;
  const stored = getAutomationById(id)(getState());
  const { base, result } = mergeSaved(before, saved, stored, syncedLists.automations);
  if (!isDeepEqual(base, stored)) {
    const { [id]: _, ...others } = getState().automations;
    // Overwriting an automation keeps its place in the list.
    dispatch(setAutomations(base ? { ...getState().automations, [id]: base } : others));
  }
  if (!result) {
    if (base) dispatch(asSaved(deleteAutomation(id)));
  } else dispatch(asSaved(base ? updateAutomation(result) : addAutomation(result)));
}
