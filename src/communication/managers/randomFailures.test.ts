import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { mapEntries } from '#/core/mapEntries';
import { createRandom } from '#/core/testing/createRandom';
import { deviceActions } from '#/devices/devicesSlice';
import { BaseDeviceClient } from '../clients/BaseDeviceClient';
import type { Connection } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * Devices lose power, the phone leaves the Wi-Fi, the cloud goes down, the user logs out, and all of them come back, in
 * random order. The same seed always leads to the same order.
 */

const SEEDS = Array.from({ length: 40 }, (_, index) => index + 1);

describe.each(SEEDS)('with 150 failures and repairs of three lamps (seed %d), the app', (seed) => {
  /** Every change of a lamp's connection. */
  const changes: ConnectionChange[] = [];
  /** The latest events before each change that was caused by the end of a link that a lamp no longer used. */
  const changesByOldLinks: string[][] = [];
  let failures: RandomFailures;
  let home: PretendHome;
  let stopRecording: () => void;

  beforeAll(async () => {
    failures = simulateFailures(seed);
    home = failures.home;
    const { random } = failures;
    home.addDevice('lamp');
    home.addDevice('lamp-unknown-to-cloud', { cloudDeviceId: undefined });
    home.addNewerDevice('newer-lamp'); // serves requests, instead of opening a socket to the phone
    stopRecording = recordChanges();
    const oldLinks = vi.spyOn(BaseDeviceClient.prototype, 'release').mock.contexts as BaseDeviceClient[];

    home.delay = () => (random() < 0.5 ? 0 : random() * 9_000); // of each answer, in milliseconds
    home.start();
    for (let step = 0; step < 150; step++) {
      if (random() < 0.25) failures.disturbPhone();
      else failures.disturbDevice();
      if (random() < 0.05) endLinks(oldLinks);
      await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
    }
    failures.repairEverything();
    await vi.advanceTimersByTimeAsync(60_000);
  });
  afterAll(() => {
    stopRecording();
    home.stop();
    vi.restoreAllMocks();
  });

  // Otherwise, the tests below would prove little.
  it('connects lamps at home and through the cloud', () => {
    const routes = changes.map(({ type, status }) => `${type} ${status}`);
    expect(routes).toEqual(expect.arrayContaining(['local connected', 'cloud connected']));
  });

  // The tests below show only the first mistake, with the events that led to it.

  it('never connects a lamp while nobody is logged in', () => {
    expect(changes.find(({ status, isLoggedIn }) => status && !isLoggedIn)).toEqual(undefined);
  });

  it('never shows a lamp as connected without a way to send it commands', () => {
    expect(changes.find(({ status, hasClient }) => status === 'connected' && !hasClient)).toEqual(undefined);
  });

  it('never gives a connection through the cloud an address at home', () => {
    expect(changes.find(({ type, ipAddress }) => type === 'cloud' && ipAddress)).toEqual(undefined);
  });

  it('never moves a lamp to the cloud while its link at home works', () => {
    expect(changes.find(({ type, hadWorkingLink }) => type === 'cloud' && hadWorkingLink)).toEqual(undefined);
  });

  it('never changes a lamp’s new connection when its old one ends', () => {
    expect(changesByOldLinks[0]).toEqual(undefined);
  });

  it('connects every lamp at home after the last repair', () => {
    const { connections } = useConnectionStore.getState();
    const routes = mapEntries(connections, ({ type, status }) => `${type} ${status}`);
    expect(routes, failures.history.join('\n')).toEqual({
      lamp: 'local connected',
      'lamp-unknown-to-cloud': 'local connected',
      'newer-lamp': 'local connected',
    });
    expect(home.sockets.size, failures.history.join('\n')).toBe(2); // the newer lamp needs no socket
  });

  /** Returns a function that stops the recording. */
  function recordChanges(): () => void {
    const endedLinks = vi.spyOn(BaseDeviceClient.prototype, 'disconnect').mock.contexts;
    return useConnectionStore.subscribe(({ connections }, { connections: connectionsBefore }) => {
      for (const id of home.devices.keys()) {
        const [before, connection] = [connectionsBefore[id], connections[id]];
        if (before === connection) continue;
        const { type, status, ipAddress, client } = connection ?? {};
        failures.history.push(`  the connection of ${id} is now: ${type} ${status}`);
        const wasConnectedAtHome = before?.type === 'local' && before.status === 'connected';
        changes.push({
          type,
          status,
          ipAddress,
          hasClient: client !== undefined,
          hadWorkingLink: wasConnectedAtHome && !endedLinks.includes(before.client),
          isLoggedIn: home.store.getState().account.accountToken !== '',
          latestEvents: failures.history.slice(-20),
        });
      }
    });
  }

  /** Lets the phone notice only now that links have ended which were replaced long ago. */
  function endLinks(oldLinks: BaseDeviceClient[]): void {
    const before = useConnectionStore.getState().connections;
    for (const client of [...oldLinks]) client.disconnect(); // a copy, because a fault could add further ones
    if (useConnectionStore.getState().connections !== before)
      changesByOldLinks.push(failures.history.slice(-20));
  }
});

/** The first fields describe the new connection. They are undefined if there is none. */
interface ConnectionChange extends Pick<Partial<Connection>, 'type' | 'status' | 'ipAddress'> {
  hasClient: boolean;
  /** Whether the lamp was connected at home until then, and nothing had reported the end of that link. */
  hadWorkingLink: boolean;
  isLoggedIn: boolean;
  latestEvents: string[];
}

// `npm run bench` tests the same over real sockets (`endurance.ts`).
describe('after half an hour of random failures of 100 devices', () => {
  let kitchen: PretendDevice[];
  let attic: PretendDevice[];
  let cellar: PretendDevice[];
  let timersBeforeFailures: number;
  let failures: RandomFailures;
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

    home.delay = () => failures.random() * 300; // of each answer, in milliseconds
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

type RandomFailures = ReturnType<typeof simulateFailures>;

/** Creates a home, and functions that make something happen in it at random. */
function simulateFailures(seed: number) {
  const home = new PretendHome();
  /** Returns numbers from 0 to 1. */
  const random = createRandom(seed);
  /** Everything that has happened, as sentences. */
  const history: string[] = [];

  const eventsOfDevices: Record<string, (device: PretendDevice) => unknown> = {
    'loses its power': (device) => home.unplug(device),
    'gets power': (device) => home.plugIn(device),
    'stops answering at home': (device) => Object.assign(device, { answersAtHome: false }),
    'answers at home again': (device) => Object.assign(device, { answersAtHome: true }),
    'stops its server': (device) => Object.assign(device, { isServing: false }),
    'starts its server': (device) => Object.assign(device, { isServing: true }),
    'gets a new address': (device) => home.giveNewAddress(device),
    'announces itself': (device) => home.announce(device),
    'connects to the phone': (device) => home.connect(device),
    'connects to the phone, then stops answering'(device) {
      home.connect(device);
      device.answersAtHome = false;
    },
    'is reported by the cloud': (device) => home.cloud.reportConnection(device),
    'is pinged': (device) => home.connectionTo(device)?.client?.ping(),
    'is checked through the cloud'({ record }) {
      const evenIfConnected = true; // as the app does when a link has ended
      return home.managers.cloud.initCloudConnection(record, evenIfConnected);
    },
  };

  const otherEvents: Record<string, () => unknown> = {
    'the phone leaves the Wi-Fi': () => home.leaveWifi(),
    'the phone comes home': () => home.joinWifi('Home'),
    'the phone joins another Wi-Fi': () => home.joinWifi('Café'),
    'the cloud goes down': () => Object.assign(home.cloud, { isUp: false }),
    'the cloud comes back': () => home.cloud.reopenChannel(),
    'the user logs out, and in again a little later'() {
      useConnectionStore.getState().setAllConnections({});
      home.store.dispatch(accountActions.logout());
      home.store.dispatch(deviceActions.resetDeviceList());
      setTimeout(() => {
        home.store.dispatch(accountActions.setAccountToken(`token ${random()}`));
        for (const { record } of home.devices.values()) home.store.dispatch(deviceActions.addDevice(record));
      }, random() * 20_000);
    },
  };

  function disturbDevice(): void {
    const device = pick([...home.devices.values()]);
    const [event, happen] = pick(Object.entries(eventsOfDevices));
    history.push(`${device.id} ${event}`);
    happen(device);
  }

  /** Makes something happen to the phone, its network, the cloud or the account. */
  function disturbPhone(): void {
    const [event, happen] = pick(Object.entries(otherEvents));
    history.push(event);
    happen();
  }

  function pick<T>(list: T[]): T {
    return list[Math.floor(random() * list.length)]!;
  }

  /** Brings the phone home, opens the live channel, and makes every device work without delays. */
  function repairEverything(): void {
    home.delay = () => 0;
    home.joinWifi('Home');
    for (const device of home.devices.values()) {
      device.isServing = true;
      device.answersAtHome = true;
      home.plugIn(device);
    }
    home.cloud.reopenChannel();
  }

  return { home, random, history, disturbDevice, disturbPhone, repairEverything };
}
