import type { EffectPlan } from '#/effects/changeEffects';

/**
 * Returns the functions with which editors save automations and effects. The phone shows such a change only once the
 * cloud has saved it.
 */
export async function openEditors() {
  const { createCloudApi } = await import('#/communication/cloud/api/createCloudApi');
  const { saveAutomation } = await import('#/control/saveAutomation');
  const { getAccountToken } = await import('#/core/account/accountSlice');
  const { getState } = await import('#/core/store/storeAccess');
  const { changeEffects } = await import('#/effects/changeEffects');
  const { mergeEffect } = await import('#/effects/mergeEffect');
  return {
    saveAutomation,
    mergeEffect,
    changeEffects(plan: EffectPlan): Promise<boolean> {
      const readAccountToken = () => getAccountToken(getState());
      const surroundings = { readAccountToken, show: () => {}, handleLogout: () => {} };
      return changeEffects(createCloudApi({ boundToken: readAccountToken(), ...surroundings }), plan);
    },
  };
}
