import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { announceOutcome, type Outcome } from '#/ui/announceOutcome';
import { changeEffects, type EffectPlan } from './changeEffects';

/** Returns a function that changes effects, and announces the outcome to users of screen readers. */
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
      if (isDone) announceOutcome(outcome);
      return isDone;
    },
    [api],
  );
}
