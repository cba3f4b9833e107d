import type { EffectPlan } from '#/effects/changeEffects';

/** What the editors do that have the cloud save something before the phone shows it. */
export async function openEditors() {
  const { createCloudApi } = await import('#/communication/cloud/api/createCloudApi');
  const { saveAutomation } = await import('#/control/saveAutomation');
  const { getAccountToken } = await import('#/core/account/accountSlice');
  const { getState } = await import('#/core/store/storeAccess');
  const { changeEffects } = await import('#/effects/changeEffects');
  const { joinEffect } = await import('#/effects/joinEffect');
  return {
    saveAutomation,
    joinEffect,
    changeEffects(plan: EffectPlan): Promise<boolean> {
      const readAccountToken = () => getAccountToken(getState());
      const surroundings = { readAccountToken, show: () => {}, handleLogout: () => {} };
      return changeEffects(createCloudApi({ boundToken: readAccountToken(), ...surroundings }), plan);
    },
  };
}
