import { expect, onTestFinished, vi } from 'vitest';
import { openUpdates } from '#/firmware/testing/openUpdates';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { startAppAtHome } from './startAppAtHome';

/** Starts a home whose cloud offers V1.1.1.312 to the "Bedside lamp" and to all lamps of the same model. */
export async function startAppWithUpdates() {
  const home = await startTestHome();
  const app = await startAppAtHome(home, { trusted: home.cloud.certificate });
  const updates = await openUpdates(() => app.getDeviceList(app.store.getState()));
  let listBeforeUpdate: ReturnType<typeof updates.getOffers> = {};
  const namesOf = (offers: { localDeviceId: string }[]) =>
    offers.map(({ localDeviceId }) => home.device(localDeviceId).name);
  return {
    home,
    app,
    updates,
    /** Returns the device as the app has stored it. */
    getRecord: ({ deviceId }: SimulatedDevice) => app.store.getState().devices[deviceId]!,
    /** Adds a lamp with V1.1.1.310 to the home, and waits until the app controls it. */
    async addOutdatedLamp(name: string): Promise<SimulatedDevice> {
      const { productId, hardwareRevision } = home.device('Bedside lamp').record;
      const lamp = await home.addDevice({
        name,
        productId,
        hardwareRevision,
        firmwareVersion: 'V1.1.1.310',
      });
      await app.untilRoute(lamp, 'local');
      return lamp;
    },
    /** Opens the list of updates. If necessary, the app first checks which devices have updates. */
    openList: updates.open,
    /** Returns the names of the devices in the list of updates. */
    listedDevices: () => namesOf(Object.values(updates.getOffers())),
    /** Returns the names of the devices that the user has selected in the list of updates. */
    selectedDevices: () => namesOf(Object.values(updates.getOffers()).filter(({ isSelected }) => isSelected)),
    /** Selects a device in the list of updates. Before that, no device must be selected. */
    selectDevice(name: string): void {
      updates.toggleSelection(home.device(name));
      expect(this.selectedDevices()).toEqual([name]);
    },
    /** Makes the app check all devices for updates again. */
    checkForUpdates: async () => ((await updates.checkAgain()) ? 'succeeded' : 'failed'),
    /** Makes these checks fail until the end of the test. */
    letChecksFail(): void {
      home.cloud.faults.add({ what: 'GET /firmware/*', status: 500 });
      onTestFinished(() => home.cloud.faults.clear());
    },
    /** Selects these devices in the list of updates, and updates them. Resolves when the devices have restarted. */
    async userUpdates(devices: SimulatedDevice[]): Promise<void> {
      await updates.checkAgain();
      updates.selectOnly(devices);
      listBeforeUpdate = updates.getOffers();
      await updates.install();
      for (const device of devices)
        await vi.waitFor(() => {
          expect(device.firmwareVersion).toBe('V1.1.1.312');
          expect(device.connected).toBe(true);
        });
    },
    /** Shows the list of updates as it was before the last update. */
    showOldList: () => updates.setOffers(listBeforeUpdate),
    /** Returns how often the phone has downloaded firmware from the cloud. */
    countDownloads: () =>
      home.cloud.journal.list().filter(({ what }) => what.includes('/firmware/images/')).length,
    /** Returns the version that the account's other phones get from the cloud. */
    getVersionInCloud: ({ deviceId }: SimulatedDevice) =>
      home.cloud.storedAccount.settings.devices.find(({ localDeviceId }) => localDeviceId === deviceId)
        ?.firmwareVersion,
    async close(): Promise<void> {
      await app.close();
      await home.close();
    },
  };
}

export type AppWithUpdates = Awaited<ReturnType<typeof startAppWithUpdates>>;
