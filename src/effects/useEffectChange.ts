import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { changeEffects, type EffectPlan } from './changeEffects';

export function useEffectChange() {
  const api = useApi();
  return useCallback((plan: EffectPlan) => changeEffects(api, plan), [api]);
}
