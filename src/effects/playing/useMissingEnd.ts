import { useEffect } from 'react';
import { knowsEffects, readEffects } from '#/communication/cloud/sync/readEffects';
import { getAccountToken } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { useStoreScenarioEnd } from './useStoreScenarioEnd';

/**
 * Stores an end for a scenario that was found running without one, because a routine or the purifier itself has
 * started it. A phone that was asleep may merely not have heard of the end, and asks for it first.
 */
export function useMissingEnd(scenario: Effect, isMissing: boolean): void {
  const storeEnd = useStoreScenarioEnd();
  useEffect(() => {
    if (!isMissing) return;
    let isShown = true;
    const store = () => {
      const { running_until = 0 } = getEffectById(scenario.id)(getState()) ?? {};
      // Another countdown, here or on another phone, may have stored it by now.
      if (isShown && running_until <= getCurrentTimestamp()) void storeEnd(scenario, true);
    };
    const token = getAccountToken(getState());
    if (knowsEffects(token)) store();
    else
      readEffects(token)
        .catch((error) => logS('useMissingEnd', 'The cloud tells no ends', error))
        .then(store);
    return () => {
      isShown = false;
    };
  }, []);
}
