import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { sendWhatCameBetween } from '../changeEffects';

/**
 * Notes that a scenario has just begun, or runs no more. Its end is kept with it, so that every screen and
 * phone counts down to the same moment.
 */
export function useStoreScenarioEnd() {
  const { addUpdateEffectsWithoutThirdParty } = useApi();
  return useCallback(
    ({ id, duration = 0 }: Effect, isRunning: boolean) => {
      const running_until = isRunning ? getCurrentTimestamp() + duration * 60 : 0;
      dispatch(effectActions.updateEffect({ id, running_until }));
      const scenario = getAllEffects(getState()).find((effect) => effect.id === id);
      if (!scenario) return;
      const token = getAccountToken(getState());
      const sentAt = Date.now();
      addUpdateEffectsWithoutThirdParty([scenario])
        .then(() => sendWhatCameBetween(token, scenario, sentAt))
        .catch((error) => warnS('useStoreScenarioEnd', 'Other phones have not heard of the end', error));
    },
    [addUpdateEffectsWithoutThirdParty],
  );
}
