import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { createRandom } from '#/core/testing/createRandom';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from './testing/PretendDevice';
import type { PretendHome } from './testing/PretendHome';
import { simulateFailures } from './testing/simulateFailures';

// `npm run bench` tests the same over real sockets (`endurance.ts`).
describe('after half an hour of random failures of 100 devices', () => {
  let kitchen: PretendDevice[];
  let attic: PretendDevice[];
  let cellar: PretendDevice[];
  let timersBeforeFailures: number;
  let failures: ReturnType<typeof simulateFailures>;
  let home: PretendHome;

  beforeAll(async () => {
    failures = simulateFailures(7);
    home = failures.home;
    kitchen = addDevices('kitchen', { older: 20, newer: 20 });
    attic = addDevices('attic', { older: 15, newer: 15 });
    cellar = addDevices('cellar', { older: 15, newer: 15 });

    home.start();
    await vi.advanceTimersByTimeAsync(30_000);
    expectRoute('local connected', [...kitchen, ...attic, ...cellar]);
    timersBeforeFailures = vi.getTimerCount();

    const randomDelay = createRandom(8);
    home.delay = () => randomDelay() * 300; // of each answer, in milliseconds
    for (let second = 0; second < 30 * 60; second++) {
      if (failures.random() < 0.01) failures.disturbPhone();
      else failures.disturbDevice();
      await vi.advanceTimersByTimeAsync(1_000);
    }

    failures.repairEverything();
    for (const device of attic) {
      // Only the cloud still reaches it.
      if (device.connectsToPhone) device.answersAtHome = false;
      else device.isServing = false;
    }
    for (const device of cellar) home.unplug(device);
    useConnectionStore.getState().fetchState(); // as when the user opens the app again
    await vi.advanceTimersByTimeAsync(90_000);
  });
  afterAll(() => home.stop());

  it('the app reaches devices at home if they answer there', () => {
    expectRoute('local connected', kitchen);
  });

  it('the app reaches devices through the cloud if they do not answer at home', () => {
    expectRoute('cloud connected', attic);
  });

  it('the app shows devices without power as offline', () => {
    expectRoute('cloud offline', cellar); // the cloud reports that they are offline
  });

  it('only the older devices in the kitchen have open sockets', () => {
    expect(home.sockets.size).toBe(20);
  });

  it('no timers are left of the failures', () => {
    expect(vi.getTimerCount() - timersBeforeFailures).toBeLessThan(5); // not always 0, as a few timers only run now and then
  });

  /** Older devices open a socket to the phone. Newer ones serve requests. */
  function addDevices(room: string, { older, newer }: { older: number; newer: number }): PretendDevice[] {
    const nextNumber = () => home.devices.size + 1; // counts the devices of all rooms, so every id ends differently
    return [
      ...Array.from({ length: older }, () => home.addDevice(`older-${room}-${nextNumber()}`)),
      ...Array.from({ length: newer }, () => home.addNewerDevice(`newer-${room}-${nextNumber()}`)),
    ];
  }

  function expectRoute(route: string, devices: PretendDevice[]): void {
    for (const device of devices) {
      const eventsOfDevice = failures.history.filter((event) => event.startsWith(`${device.id} `));
      expect(home.routeTo(device), eventsOfDevice.join('\n')).toBe(route);
    }
  }
});
