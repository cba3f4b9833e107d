import { expect, it, onTestFinished, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { createRandom } from '#/core/testing/createRandom';
import { deviceActions } from '#/devices/devicesSlice';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * Lamps lose power, the phone leaves the Wi-Fi, the cloud goes down, the user logs out, and all of them come back, in random
 * order. The same seed always leads to the same events. `npm run bench` tests the same with 100 devices over real sockets
 * (`endurance.ts`).
 */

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

/** Lets random events happen. Returns what happened to each lamp, by its id, which a failed test prints. */
async function letRandomEventsHappen(home: PretendHome, seed: number): Promise<Record<string, string[]>> {
  const lamps = [...home.devices.values()];
  const histories: Record<string, string[]> = Object.fromEntries(lamps.map(({ id }) => [id, []]));
  const random = createRandom(seed);
  const pick = <T>(list: T[]): T => list[Math.floor(random() * list.length)]!;
  const randomDelay = createRandom(seed + 1_000); // the app decides how many answers there are, but not which events
  home.delay = () => (randomDelay() < 0.5 ? 0 : randomDelay() * 9_000); // of each answer, in milliseconds

  for (let step = 0; step < 200; step++) {
    const routesBefore = lamps.map((lamp) => home.routeTo(lamp));
    const affectedLamp = pick(lamps);
    const [event, happen] = pick(Object.entries(events));
    happen(home, affectedLamp);
    await vi.advanceTimersByTimeAsync(pick([0, 100, 2_000, 8_000]));
    for (const [index, lamp] of lamps.entries())
      if (lamp === affectedLamp || home.routeTo(lamp) !== routesBefore[index])
        histories[lamp.id]!.push(`${event.replace('the lamp', affectedLamp.id)}: ${home.routeTo(lamp)}`);
  }
  home.delay = () => 0;
  return histories;
}

/** Returns the connections that must never exist, not even for a moment. Later ones are added to them. */
function recordWrongConnections(home: PretendHome): Set<string> {
  const wrongConnections = new Set<string>();
  const stopRecording = useConnectionStore.subscribe(({ connections }) => {
    const isLoggedOut = !home.store.getState().account.accountToken;
    for (const { localDeviceId, status, client } of Object.values(connections)) {
      if (isLoggedOut) wrongConnections.add(`${localDeviceId} is ${status} after a logout`);
      if (status === 'connected' && !client) wrongConnections.add(`${localDeviceId} has no client`);
    }
  });
  onTestFinished(stopRecording);
  return wrongConnections;
}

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
    const wrongConnections = recordWrongConnections(home);

    const histories = await letRandomEventsHappen(home, seed);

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

    const expectedLinks = {
      older: { route: 'local connected', sockets: 1 },
      unregistered: { route: 'local connected', sockets: 1 },
      newer: { route: 'local connected', sockets: 0 },
      'distant-older': { route: 'cloud connected', sockets: 0 },
      'distant-newer': { route: 'cloud connected', sockets: 0 },
      unplugged: { route: 'cloud offline', sockets: 0 },
    };
    for (const [id, expected] of Object.entries(expectedLinks)) {
      const lamp = home.devices.get(id)!;
      const sockets = [...home.sockets.values()].filter(({ device }) => device === lamp).length;
      const lastEvents = [id, ...histories[id]!.slice(-20)].join('\n');
      expect.soft({ route: home.routeTo(lamp), sockets }, lastEvents).toEqual(expected);
    }
    expect(wrongConnections).toEqual(new Set());
    expect(vi.getTimerCount() - timersBefore).toBeLessThan(3); // a few timers only run now and then
  },
);
