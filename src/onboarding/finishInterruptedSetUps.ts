import { findLinkAtHome } from '#/communication/connections/connectionRules';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { followStore } from '#/communication/managers/followStore';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { getUnfinishedDevices } from '#/devices/devicesSlice';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';
import { finishSetUp } from './finishSetUp';

/**
 * Completes the setup of devices that were still joining the home network when the user left the setup or closed the
 * app. Each of them is set up as soon as it answers. Returns a function that stops this.
 */
export function finishInterruptedSetUps(registerNewDevices: () => Promise<unknown>): () => void {
  function check(): void {
    // A running setup waits for its device itself.
    if (getOnboardingMode(getState()) !== 'idle') return;
    for (const { localDeviceId } of getUnfinishedDevices(getState())) {
      const connection = useConnectionStore.getState().getConnection(localDeviceId);
      if (!connection || !findLinkAtHome(localDeviceId)) continue;
      finishSetUp(connection);
      void registerNewDevices();
      dispatch(configUpdateSignal());
    }
  }
  check();
  const stops = [useConnectionStore.subscribe(check), followStore(getOnboardingMode, check)];
  return () => {
    for (const stop of stops) stop();
  };
}
