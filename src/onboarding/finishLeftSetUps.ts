import { findLinkAtHome } from '#/communication/connections/connectionRules';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { followStore } from '#/communication/managers/followStore';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { getUnfinishedDevices } from '#/devices/devicesSlice';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';
import { finishSetUp } from './finishSetUp';

/**
 * Whoever closes the app, or leaves the set-up, while a device is on its way home finds it there: it is
 * set up as soon as it answers. This goes on until the returned function is called.
 */
export function finishLeftSetUps(registerNewDevices: () => Promise<unknown>): () => void {
  function look(): void {
    // A set-up that runs waits for its device itself.
    if (getOnboardingMode(getState()) !== 'idle') return;
    for (const { localDeviceId } of getUnfinishedDevices(getState())) {
      const connection = useConnectionStore.getState().getConnection(localDeviceId);
      if (!connection || !findLinkAtHome(localDeviceId)) continue;
      finishSetUp(connection);
      void registerNewDevices();
      dispatch(configUpdateSignal());
    }
  }
  look();
  const stops = [useConnectionStore.subscribe(look), followStore(getOnboardingMode, look)];
  return () => {
    for (const stop of stops) stop();
  };
}
