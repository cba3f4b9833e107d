import { useEffect } from 'react';
import { effectsExchange } from '#/communication/cloud/sync/sharedLists';
import { getAccountToken } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { findPlayers } from './findPlayers';
import { storeScenarioEnd } from './storeScenarioEnd';

const read = ({ id }: Effect): Partial<Effect> => getEffectById(id)(getState()) ?? {};

/**
 * Keeps the end of a scenario right for as long as it is shown to run. Who starts one here stores its end; where a
 * routine has started it, nobody has, or this phone has yet to hear of it. One that runs no more leaves none
 * behind: it would be taken for that of the next run.
 */
export function useScenarioEnd(scenario: Effect): void {
  useEffect(() => {
    const token = getAccountToken(getState());
    let isShown = true;
    const hasEnd = () => (read(scenario).running_until ?? 0) > getCurrentTimestamp();
    const storeMissing = () => {
      if (isShown && scenario.duration && !hasEnd()) storeScenarioEnd(scenario, true);
    };
    if (!hasEnd())
      effectsExchange
        .run()
        .catch((error) => logS('useScenarioEnd', 'The cloud tells no ends', error))
        .then(storeMissing);
    return () => {
      isShown = false;
      // After a logout nothing is known to run any more.
      const isSameUser = getAccountToken(getState()) === token;
      if (isSameUser && read(scenario).running_until && findPlayers(scenario).length === 0)
        storeScenarioEnd(scenario, false);
    };
  }, []);
}
