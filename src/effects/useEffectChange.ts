import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { type Outcome, sayDone } from '#/ui/sayDone';
import { changeEffects, type EffectPlan } from './changeEffects';

/** For the forms of effects and scenes. */
export function useEffectChange() {
  const api = useApi();
  return useCallback(
    async (plan: EffectPlan) => {
      let outcome: Outcome = 'saved';
      const isDone = await changeEffects(api, (effects) => {
        const change = plan(effects);
        if (typeof change === 'number') outcome = 'removed';
        return change;
      });
      if (isDone) sayDone(outcome);
      return isDone;
    },
    [api],
  );
}
