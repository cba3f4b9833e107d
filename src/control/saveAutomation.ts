import { AutomationService } from '#/communication/cloud/api/automationService';
import { keptLists } from '#/communication/cloud/document/homeLists';
import { saveApart } from '#/communication/cloud/sync/saveApart';
import { homeExchange, syncAutomationsToCloud } from '#/communication/cloud/sync/sharedLists';
import { asSaved } from '#/communication/cloud/sync/syncSignals';
import { getAccountToken } from '#/core/account/accountSlice';
import { joinSaved } from '#/core/joinEdit';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomationById, getAutomations } from '#/devices/schedules/automationsSlice';

/** From the automation as it is stored, if it is, to what is to become of it; nothing removes it. */
export type AutomationChange = (stored: Automation | undefined) => Automation | undefined;

/**
 * Changes one automation, first in the cloud, which runs them, then in the store; fails when the
 * cloud refuses. Every save sends the whole list.
 */
export function saveAutomation(id: string, change: AutomationChange): Promise<void> {
  return homeExchange.change(async (token) => {
    const automations = getAutomations(getState());
    const before = automations.find((automation) => automation.id === id);
    const saved = change(before);
    if (saved === before) return;
    const others = automations.flatMap((automation) => (automation === before ? (saved ?? []) : automation));
    const list = !before && saved ? [...others, saved] : others;
    await saveApart('automations', { token, before, after: saved }, () =>
      AutomationService.saveAutomation(token, { automations: list }),
    );
    if (getAccountToken(getState()) !== token) return;
    store(id, before, saved);
    syncAutomationsToCloud(list);
  });
}

/** Laid over what others have made of it meanwhile. */
function store(id: string, before: Automation | undefined, saved: Automation | undefined): void {
  const { addAutomation, updateAutomation, deleteAutomation, setAutomations } = automationActions;
  const stored = getAutomationById(id)(getState());
  const { base, result } = joinSaved(before, saved, stored, keptLists.automations);
  if (!sameData(base, stored)) {
    const { [id]: _, ...others } = getState().automations;
    // Written over, it keeps its place.
    dispatch(setAutomations(base ? { ...getState().automations, [id]: base } : others));
  }
  if (!result) {
    if (base) dispatch(asSaved(deleteAutomation(id)));
  } else dispatch(asSaved(base ? updateAutomation(result) : addAutomation(result)));
}
