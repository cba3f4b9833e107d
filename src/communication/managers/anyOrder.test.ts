import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import { type ConnectionChange, followConnections } from './testing/followConnections';
import { PretendHome } from './testing/PretendHome';
import { createRandomEvents } from './testing/randomEvents';

// Devices, the phone, its network and the cloud can fail and recover at any moment. Here they do so in random orders.

let home: PretendHome;
let connections: ReturnType<typeof followConnections>;
/** The faults that the app has made so far. Those that it could make are listed below the test. */
let faults: string[];

beforeEach(() => {
  home = new PretendHome();
  home.addDevice('lamp');
  home.addDevice('lamp-unknown-to-cloud', { cloudDeviceId: undefined });
  home.addNewerDevice('newer-lamp');
  faults = [];
  connections = followConnections((change) => faults.push(...findFaults(change)));
});
afterEach(() => {
  connections.stop();
  home.stop();
});

it.each(Array.from({ length: 40 }, (_, index) => index + 1))(
  'all devices are connected at home after any series of failures, during which the app makes no fault (seed %d)',
  async (seed) => {
    const random = createRandom(seed);
    const makeSomethingHappen = createRandomEvents({
      home,
      random,
      endReplacedLinkOf: connections.endEarlierLinkOf,
    });
    home.delay = () => (random() < 0.5 ? 0 : random() * 9_000); // of each answer, in milliseconds
    home.start();

    let history = '';
    for (let step = 0; step < 150; step++) {
      history += `${makeSomethingHappen()}\n`;
      await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
      expect(faults, history).toEqual([]);
    }

    repairEverything();
    await vi.advanceTimersByTimeAsync(60_000);

    expect(allRoutes(), history).toEqual({
      lamp: 'local connected',
      'lamp-unknown-to-cloud': 'local connected',
      'newer-lamp': 'local connected',
    });
    expect(home.sockets.size, history).toBe(2); // the newer lamp needs none
    expect(faults, history).toEqual([]);
  },
);

/** Returns what is wrong with a device's new connection (`now`), which is undefined if the device no longer has one. */
function findFaults(change: ConnectionChange): string[] {
  const { before, now, hadWorkingLinkAtHome, isCausedByEarlierClient } = change;
  const isLoggedIn = home.store.getState().account.accountToken !== '';
  const possibleFaults = {
    'has a connection although nobody is logged in': now && !isLoggedIn,
    'is connected, but has no client that could send commands': now?.status === 'connected' && !now.client,
    'is connected through the cloud, but with an address at home': now?.type === 'cloud' && now.ipAddress,
    'has lost a working link at home to the cloud': hadWorkingLinkAtHome && now?.type === 'cloud',
    'has another connection because a link ended that was no longer in use': isCausedByEarlierClient,
  };

  const id = (now ?? before)?.localDeviceId;
  const route = `from ${before?.type} ${before?.status} to ${now?.type} ${now?.status}`;
  return Object.entries(possibleFaults)
    .filter(([, hasHappened]) => hasHappened)
    .map(([fault]) => `${id} ${fault} (${route})`);
}

/** Returns the type and status of every connection, by the device's id. */
function allRoutes(): Record<string, string> {
  const { connections } = useConnectionStore.getState();
  return Object.fromEntries(
    Object.entries(connections).map(([id, { type, status }]) => [id, `${type} ${status}`]),
  );
}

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
