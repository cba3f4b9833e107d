import { useCallback } from 'react';
import type { UnknownAction } from 'redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { getAccountToken } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';

interface EffectChange {
  /** How the cloud hears of it. */
  save(): Promise<unknown>;
  /** The same for this phone's own list. */
  action: UnknownAction;
}

/**
 * Changes the user's effects in the cloud, and only then here. What other phones have done meanwhile is
 * asked for first: it would be lost otherwise. Answers whether all went well; of a refusal the user has
 * been told by then, anything else fails.
 */
export function useEffectChange() {
  const { getEffects } = useApi();
  return useCallback(
    async (plan: (effects: readonly Effect[]) => EffectChange): Promise<boolean> => {
      const token = getAccountToken(getState());
      const isSameUser = () => getAccountToken(getState()) === token;
      const effects = await getEffects();
      if (!effects || !isSameUser()) return false;
      dispatch(effectActions.setEffects(effects));
      const { save, action } = plan(effects);
      // An empty answer is a good one.
      if ((await save()) === undefined || !isSameUser()) return false;
      dispatch(action);
      return true;
    },
    [getEffects],
  );
}
