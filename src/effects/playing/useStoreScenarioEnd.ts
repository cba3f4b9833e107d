import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { effectsExchange, tellEffects } from '#/communication/cloud/sync/sharedLists';
import { warnS } from '#/core/logging/log';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects, getEffectById } from '#/devices/effects/effectsSlice';

/**
 * Notes that a scenario has just begun, or runs no more. Its end is kept with it, so that every screen and
 * phone counts down to the same moment.
 */
export function useStoreScenarioEnd() {
  const { addUpdateEffectsWithoutThirdParty } = useApi();
  return useCallback(
    async ({ id, duration = 0 }: Effect, isRunning: boolean) => {
      const readEnd = () => getEffectById(id)(getState())?.running_until;
      const before = readEnd();
      const running_until = isRunning ? getCurrentTimestamp() + duration * 60 : 0;
      const note = () => dispatch(effectActions.updateEffect({ id, running_until }));
      note();
      try {
        await effectsExchange.change(async () => {
          // Somebody may have started it anew.
          if (!isRunning && readEnd() !== before) return;
          note();
          const scenario = getEffectById(id)(getState());
          if (!scenario) return;
          await addUpdateEffectsWithoutThirdParty([scenario]);
          tellEffects(getAllEffects(getState()));
        });
      } catch (error) {
        warnS('useStoreScenarioEnd', 'Other phones have not heard of the end', error);
      }
    },
    [addUpdateEffectsWithoutThirdParty],
  );
}
