import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { createRandom } from '#/core/testing/createRandom';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';
import { createRandomEvents } from './testing/randomEvents';

// `npm run bench` tests the same over real sockets (`endurance.ts`).
describe('after half an hour of random failures of 100 devices', () => {
  let home: PretendHome;
  let kitchen: PretendDevice[];
  let attic: PretendDevice[];
  let cellar: PretendDevice[];
  let history: string[];
  let timersBeforeFailures: number;

  beforeAll(async () => {
    home = new PretendHome();
    kitchen = addDevices('kitchen', { older: 20, newer: 20 });
    attic = addDevices('attic', { older: 15, newer: 15 });
    cellar = addDevices('cellar', { older: 15, newer: 15 });
    const random = createRandom(7);
    const events = createRandomEvents(home, random);
    history = events.history;

    home.start();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(findOtherRoutes([...kitchen, ...attic, ...cellar], 'local connected')).toEqual([]);
    timersBeforeFailures = vi.getTimerCount();

    home.delay = () => random() * 300; // of each answer, in milliseconds
    for (let second = 0; second < 30 * 60; second++) {
      if (random() < 0.01) events.disturbPhone();
      else events.disturbDevice();
      await vi.advanceTimersByTimeAsync(1_000);
    }

    events.repairEverything();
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

  /** Older devices open a socket to the phone. Newer ones serve requests. */
  function addDevices(room: string, { older, newer }: { older: number; newer: number }): PretendDevice[] {
    return [
      ...Array.from({ length: older }, (_, index) => home.addDevice(`older-${room}-${index}`)),
      ...Array.from({ length: newer }, (_, index) => home.addNewerDevice(`newer-${room}-${index}`)),
    ];
  }

  /** Returns the devices that the app reaches over another route than the expected one, and what has happened to them. */
  const findOtherRoutes = (devices: PretendDevice[], expectedRoute: string) =>
    devices
      .filter((device) => home.routeTo(device) !== expectedRoute)
      .map((device) => ({
        route: home.routeTo(device),
        history: history.filter((event) => event.startsWith(`${device.id} `)),
      }));

  it('the app reaches devices at home if they answer there', () => {
    expect(findOtherRoutes(kitchen, 'local connected')).toEqual([]);
  });

  it('the app reaches devices through the cloud if they do not answer at home', () => {
    expect(findOtherRoutes(attic, 'cloud connected')).toEqual([]);
  });

  it('the app shows devices without power as offline', () => {
    expect(findOtherRoutes(cellar, 'cloud offline')).toEqual([]); // the cloud reports that they are offline
  });

  it('only the older devices in the kitchen have open sockets', () => {
    expect(home.sockets.size).toBe(20);
  });

  it('no timers are left of the failures', () => {
    expect(vi.getTimerCount() - timersBeforeFailures).toBeLessThan(5); // not always 0, as a few timers only run now and then
  });
});
