import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { fetchState, sendCommand } from '#/control/deviceOperations';
import { openTestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import type { Effect } from '#/devices/effects/effect';
import { addLamp, addOldLamp, waitForAnswerOrTimeout, warmWhite } from '../../testing/playingHome';
import { playEffect } from '../playEffect';

/** Opens a home without devices, in which a user plays effects on one device at a time. */
export function openEffectHome() {
  const home = openTestHome();
  return {
    addLamp: (id: string) => addLamp(home, id),
    addOldLamp: (id: string) => addOldLamp(home, id),
    addPurifier: (id: string) => home.addDevice(id, { productId: ProductIds.AIR_PUVRA }),

    /** Plays an effect, by default a warm white. Returns whether the device accepts it before the app gives up. */
    async play(deviceId: string, effect: Partial<Effect> = warmWhite) {
      const operations = { sendCommand, fetchState };
      const result = playEffect(
        deviceId,
        { id: 0, label: '', colors: [], commands: '', ...effect },
        operations,
      );
      return (await waitForAnswerOrTimeout(home, result)) ? 'accepted' : 'failed';
    },

    /** Switches a device off with a command that never arrives, and so stays pending. */
    startSwitchingOff(deviceId: string) {
      const endlessDelivery = new Promise<never>(() => {});
      void pendingCommandsOf(deviceId).submit({ status: 'off' }, { deliver: () => endlessDelivery });
    },

    isShownAsOn: (deviceId: string) => useDeviceStateStore.getState().deviceState[deviceId]?.status === 'on',

    close: home.close,
  };
}

export type EffectHome = ReturnType<typeof openEffectHome>;
