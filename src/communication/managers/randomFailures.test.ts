import { expect, it, onTestFinished, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { createRandom } from '#/core/testing/createRandom';
import { deviceActions } from '#/devices/devicesSlice';
import { BaseDeviceClient } from '../clients/BaseDeviceClient';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * Lamps lose power, the phone leaves the Wi-Fi, the cloud goes down, the user logs out, and all of them come back, in random
 * order. The same seed always leads to the same events. `npm run bench` tests the same with 100 devices over real sockets
 * (`endurance.ts`).
 */

const SEEDS = Array.from({ length: 40 }, (_, index) => index + 1);

it.each(SEEDS)(
  'after 200 random events, the app finds the best route to each lamp (seed %d)',
  async (seed) => {
    const home = new PretendHome();
    home.addDevice('older');
    home.addDevice('unregistered', { cloudDeviceId: undefined });
    home.addNewerDevice('newer'); // serves requests, instead of opening a socket to the phone
    const distantOlder = home.addDevice('distant-older');
    const distantNewer = home.addNewerDevice('distant-newer');
    const unplugged = home.addDevice('unplugged');
    await home.startAndFinishSearching();
    const timersBefore = vi.getTimerCount();

    const { histories, mistakes } = followConnections(home);
    await letRandomEventsHappen(home, seed, histories);

    // Everything is repaired, except for the last three lamps.
    home.joinWifi('Home');
    home.cloud.reopenChannel();
    for (const lamp of home.devices.values()) {
      lamp.answersAtHome = true;
      lamp.isServing = true;
      home.plugIn(lamp);
    }
    distantOlder.answersAtHome = false;
    distantNewer.isServing = false;
    home.unplug(unplugged);
    await vi.advanceTimersByTimeAsync(90_000);

    const bestRoutes = {
      older: 'local connected',
      unregistered: 'local connected',
      newer: 'local connected',
      'distant-older': 'cloud connected',
      'distant-newer': 'cloud connected',
      unplugged: 'cloud offline',
    };
    for (const [id, route] of Object.entries(bestRoutes)) {
      const message = [`${id} has the wrong route after`, ...latestOf(histories[id]!), ''].join('\n');
      expect.soft(home.routeTo(home.devices.get(id)!), message).toBe(route);
    }
    const lampsWithSocket = [...home.sockets.values()].map(({ device }) => device.id).sort();
    expect.soft(lampsWithSocket, 'lamps with an open socket to the phone').toEqual(['older', 'unregistered']);
    expect.soft(mistakes, 'connections that must not exist, not even for a moment').toEqual({});
    const newTimers = vi.getTimerCount() - timersBefore;
    expect(newTimers, 'timers that were never stopped').toBeLessThan(3); // a few timers only run now and then
  },
);

const events: Record<string, (home: PretendHome, lamp: PretendDevice) => unknown> = {
  'the lamp loses its power': (home, lamp) => home.unplug(lamp),
  'the lamp gets power': (home, lamp) => home.plugIn(lamp),
  'the lamp stops answering at home': (_, lamp) => Object.assign(lamp, { answersAtHome: false }),
  'the lamp answers at home again': (_, lamp) => Object.assign(lamp, { answersAtHome: true }),
  'the lamp stops its server': (_, lamp) => Object.assign(lamp, { isServing: false }),
  'the lamp starts its server': (_, lamp) => Object.assign(lamp, { isServing: true }),
  'the lamp gets a new address': (home, lamp) => home.giveNewAddress(lamp),
  'the lamp announces itself': (home, lamp) => home.announce(lamp),
  'the lamp connects to the phone': (home, lamp) => home.connect(lamp),
  'the lamp connects to the phone, then stops answering'(home, lamp) {
    home.connect(lamp);
    lamp.answersAtHome = false;
  },
  'the cloud reports the lamp': (home, lamp) => home.cloud.reportConnection(lamp),
  'the app pings the lamp': (home, lamp) => home.connectionTo(lamp)?.client?.ping(),
  'the app checks the lamp through the cloud'(home, { record }) {
    const evenIfConnected = true; // as the app does when a link has ended
    return home.managers.cloud.initCloudConnection(record, evenIfConnected);
  },
  'the phone leaves the Wi-Fi': (home) => home.leaveWifi(),
  'the phone joins another Wi-Fi': (home) => home.joinWifi('Café'),
  'the phone comes home': (home) => home.joinWifi('Home'),
  'the cloud goes down': (home) => Object.assign(home.cloud, { isUp: false }),
  'the cloud comes back': (home) => home.cloud.reopenChannel(),
  'the user logs out, and in again five seconds later'(home) {
    useConnectionStore.getState().setAllConnections({});
    home.store.dispatch(accountActions.logout());
    home.store.dispatch(deviceActions.resetDeviceList());
    setTimeout(() => {
      home.store.dispatch(accountActions.setAccountToken(`token at ${Date.now()}`));
      for (const { record } of home.devices.values()) home.store.dispatch(deviceActions.addDevice(record));
    }, 5_000);
  },
};

/** Returns the end of a lamp's history, which a failed test prints. */
function latestOf(history: string[]): string[] {
  return history.slice(-20);
}

/**
 * Records each new connection in the history of its lamp. Also returns the connections that must not exist, not even for
 * a moment, each with the events that led to it.
 */
function followConnections(home: PretendHome) {
  const histories: Record<string, string[]> = {};
  const mistakes: Record<string, string[]> = {};
  for (const id of home.devices.keys()) histories[id] = [];

  const disconnect = vi.spyOn(BaseDeviceClient.prototype, 'disconnect'); // each link calls this when it ends
  const stop = useConnectionStore.subscribe(({ connections }, before) => {
    const isLoggedOut = !home.store.getState().account.accountToken;
    for (const [id, history] of Object.entries(histories)) {
      const [connection, previous] = [connections[id], before.connections[id]];
      if (connection !== previous) history.push(`=> ${home.routeTo(home.devices.get(id)!)}`);
      if (connection && isLoggedOut) mistakes[`${id} has a connection after a logout`] ??= latestOf(history);
      if (connection?.status === 'connected' && !connection.client)
        mistakes[`${id} is connected without a client`] ??= latestOf(history);
      const wasAtHome = previous?.type === 'local' && previous.status === 'connected';
      if (connection?.type === 'cloud' && wasAtHome && !disconnect.mock.contexts.includes(previous.client))
        mistakes[`${id} has moved to the cloud, although its link at home works`] ??= latestOf(history);
    }
  });
  onTestFinished(() => {
    stop();
    disconnect.mockRestore();
  });
  return { histories, mistakes };
}

/** Lets 200 random events happen, and adds them to the histories of the lamps that they affect. */
async function letRandomEventsHappen(
  home: PretendHome,
  seed: number,
  histories: Record<string, string[]>,
): Promise<void> {
  const random = createRandom(seed);
  const pick = <T>(list: T[]): T => list[Math.floor(random() * list.length)]!;
  const randomDelay = createRandom(seed + 1_000); // the app decides how many answers there are, but not which events
  home.delay = () => (randomDelay() < 0.5 ? 0 : randomDelay() * 9_000); // of each answer, in milliseconds

  for (let step = 0; step < 200; step++) {
    const lamp = pick([...home.devices.values()]);
    const [event, happen] = pick(Object.entries(events));
    for (const [id, history] of Object.entries(histories))
      if (id === lamp.id || !event.includes('the lamp')) history.push(event);
    happen(home, lamp);
    await vi.advanceTimersByTimeAsync(pick([0, 100, 2_000, 8_000]));
  }
  home.delay = () => 0;
}
