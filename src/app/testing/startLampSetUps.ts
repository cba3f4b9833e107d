import { expect, vi } from 'vitest';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../../simulated-home/wireless/wifiNetworks';
import { firstGenerationLamp, type LampKind, startTestSetUp, wifiLamp } from './startTestSetUp';

/** The signal strength of a new lamp's own Wi-Fi, in dBm. */
const signals = { weak: -75, strong: -60, 'very strong': -20 };

type Options = Parameters<typeof startTestSetUp>[0];

/** Starts a home in which the user sets up new lamps. Call `cleanUp` after each test. */
export async function startLampSetUps(options?: Options) {
  const setUp = await startTestSetUp(options);
  const { app } = setUp;

  return {
    ...setUp,
    /** Sets up a new lamp from the beginning to the end. */
    async setUpNewLamp(kind: LampKind, { network = 'Home', password = HOME_PASSWORD } = {}) {
      const lamp = await setUp.findNewLamp(kind);
      await setUp.enterNetwork(network, password);
      await setUp.untilStep('finished');
      return lamp;
    },
    /** Adds another new lamp. Its signal shows the app how near it is. */
    unpackLamp: (
      name: string,
      { signal, kind = firstGenerationLamp }: { signal: keyof typeof signals; kind?: LampKind },
    ) => setUp.unpack(name, kind.hardwareRevision, { level: signals[signal] }),
    /** Runs a setup until it has found a lamp, and returns the lamp's name. */
    async findFirstLamp(): Promise<string> {
      const { name } = await setUp.findOverWifi();
      return name.replace(/ \d+$/, ''); // `unpack` adds a number
    },
    /** Adds a new device that this app doesn't support, and runs its setup until the app has found it. */
    async findPetFountain(): Promise<void> {
      await setUp.unpack('Fountain', wifiLamp.hardwareRevision, { productId: '@tovra.drinu' });
      await setUp.findOverWifi();
    },
    /** Enters a wrong password for the home network. Resolves when the lamp waits for another one. */
    async enterWrongPassword(lamp: SimulatedDevice, password = 'wrong-password'): Promise<void> {
      await setUp.enterNetworkUntilTimeout('Home', password);
      await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true));
    },
    /** Rejects if the phone can't reach the cloud. */
    reachCloud: () => app.cloudService.syncDataFromCloud(app.store.getState().account.accountToken),
    /** Switches on a lamp over its link at home, as soon as there is one. */
    async switchOn({ deviceId }: SimulatedDevice): Promise<void> {
      await vi.waitFor(() =>
        expect(app.connectionOf(deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
      );
      await app.connectionOf(deviceId)!.client!.send({ type: 'request', status: 'on' });
    },
  };
}

export type LampSetUps = Awaited<ReturnType<typeof startLampSetUps>>;
