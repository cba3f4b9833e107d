import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { knowsEffects, readEffects } from '#/communication/cloud/sync/readEffects';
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
    async ({ id, duration = 0 }: Effect, isRunning: boolean) => {
      const running_until = isRunning ? getCurrentTimestamp() + duration * 60 : 0;
      const findStored = () => getAllEffects(getState()).find((effect) => effect.id === id);
      const note = () => dispatch(effectActions.updateEffect({ id, running_until }));
      note();
      try {
        const token = getAccountToken(getState());
        if (!knowsEffects(token)) {
          // The cloud gets the whole scenario: as it was before this phone slept, it would undo what others have changed.
          await readEffects(token);
          note();
        }
        const scenario = findStored();
        if (!scenario || getAccountToken(getState()) !== token) return;
        const sentAt = Date.now();
        await addUpdateEffectsWithoutThirdParty([scenario]);
        await sendWhatCameBetween(token, scenario, sentAt);
      } catch (error) {
        warnS('useStoreScenarioEnd', 'Other phones have not heard of the end', error);
      }
    },
    [addUpdateEffectsWithoutThirdParty],
  );
}
