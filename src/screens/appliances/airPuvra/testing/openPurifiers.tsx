import { expect, vi } from 'vitest';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getEffectById } from '#/devices/effects/effectsSlice';
import { AirPuvraProvider } from '../../airPuvraContext';
import { AirPuvraPowerPanel } from '../PowerPanel';
import { PurifierScenes } from './PurifierScenes';

/** The id of the built-in scenario "Baby", which takes an hour. */
const BABY = 204;

/** What purifiers report. */
export const playingBaby: DeviceState = { status: 'on', mode: 'scenario', active_scene: '204' };
export const idle: DeviceState = { status: 'on', mode: 'general', active_scene: '' };

/** Opens a home for purifiers, which can play the built-in scenarios. */
export function openPurifiers() {
  const home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  const getBaby = () => getEffectById(BABY)(home.store.getState());

  return {
    ...home,
    addPurifier: (name: string, state: DeviceState) =>
      home.addDevice(name, state, { productId: ProductIds.AIR_PUVRA }),
    showScenes: (purifier: string) => home.show(<PurifierScenes localDeviceId={purifier} />),
    showPanel: (purifier: string) =>
      home.show(
        <AirPuvraProvider entity={home.store.getState().devices[purifier]!}>
          <AirPuvraPowerPanel />
        </AirPuvraProvider>,
      ),
    getBaby,
    /** Returns the time in seconds at which "Baby" ends. */
    getEndOfBaby: () => getBaby()?.running_until,
    /** Stores the time in seconds at which "Baby" ends, and returns it. */
    storeEndOfBaby(running_until: number): number {
      home.store.dispatch(effectActions.updateEffect({ id: BABY, running_until }));
      return running_until;
    },
    /** From now on, a purifier confirms the start of a scenario only when the test calls `confirmsStart`. */
    delayConfirmation(purifier: string) {
      const { client } = useConnectionStore.getState().getConnection(purifier)!;
      const onSuccess = vi.fn<DeviceClient['onSuccess']>();
      const request = vi.fn(async () => {});
      home.connect(purifier, { client: { ...client!, onSuccess, request } });
      return {
        receivesStart: () => expect.poll(() => onSuccess.mock.calls.length).toBe(1),
        /** Resolves when the app has handled the confirmation. The last thing that it does is to request the state. */
        async confirmsStart() {
          onSuccess.mock.lastCall![0]();
          await expect.poll(() => request.mock.calls.length).toBeGreaterThan(0);
        },
      };
    },
    /** Another phone changes "Baby" in the cloud. This phone doesn't know of that yet. */
    otherPhoneChangesBaby(change: Partial<Effect>) {
      const scenarios = airPuvraScenarios.map((each) => (each.id === BABY ? { ...each, ...change } : each));
      vi.mocked(cloudService.getEffects).mockResolvedValue(scenarios);
    },
  };
}
