import { useEffect } from 'react';
import { effectsSync } from '#/communication/cloud/sync/sharedLists';
import { getAccountToken } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { findPlayers } from './findPlayers';
import { clearScenarioEnd, storeScenarioEnd } from './storeScenarioEnd';

const read = ({ id }: Effect): Partial<Effect> => getEffectById(id)(getState()) ?? {};

/**
 * Keeps a scenario's stored end time correct while the scenario is shown as running. The phone that starts a scenario
 * stores the time. If the time is missing even after a sync, for example because a routine has started the scenario,
 * this phone stores it. When the scenario has stopped, the time is removed, so that the next run doesn't use it.
 */
export function useScenarioEnd(scenario: Effect): void {
  useEffect(() => {
    const token = getAccountToken(getState());
    let isShown = true;
    const hasEnd = () => (read(scenario).running_until ?? 0) > getCurrentTimestamp();
    const storeMissing = () => {
      if (isShown && scenario.duration && !hasEnd()) storeScenarioEnd(scenario);
    };
    if (!hasEnd())
      effectsSync
        .run()
        .catch((error) => logS('useScenarioEnd', 'Could not read when the scenario ends', error))
        .then(storeMissing);
    return () => {
      isShown = false;
      // After a logout, even a running scenario looks as if it had stopped, so its end time must be kept.
      const isSameUser = getAccountToken(getState()) === token;
      if (isSameUser && read(scenario).running_until && findPlayers(scenario).length === 0)
        clearScenarioEnd(scenario);
    };
  }, []);
}
