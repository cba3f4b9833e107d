import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { saySaved } from '#/ui/saySaved';
import { changeEffects, type EffectPlan } from './changeEffects';

/** For the forms of effects and scenes. */
export function useEffectChange() {
  const api = useApi();
  return useCallback(
    async (plan: EffectPlan) => {
      const isSaved = await changeEffects(api, plan);
      if (isSaved) saySaved();
      return isSaved;
    },
    [api],
  );
}
