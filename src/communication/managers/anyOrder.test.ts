import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import { type ConnectionChange, followConnections } from './testing/followConnections';
import { PretendHome } from './testing/PretendHome';
import { createRandomEvents } from './testing/randomEvents';

/*
 * Devices, the phone, its network and the cloud can fail and recover at any moment. Here they do so in random orders.
 * The app often replaces a device's link by a new one, and the end of the old link may be reported much later.
 */

let home: PretendHome;
let connections: ReturnType<typeof followConnections>;
/** What has been wrong with a connection so far. */
let mistakes: string[];

beforeEach(() => {
  home = new PretendHome();
  home.addDevice('lamp');
  home.addDevice('lamp-unknown-to-cloud', { cloudDeviceId: undefined });
  home.addNewerDevice('newer-lamp'); // the only one that serves requests, instead of opening a socket to the phone
  mistakes = [];
  connections = followConnections((change) => mistakes.push(...findMistakes(change)));
});
afterEach(() => {
  connections.stop();
  home.stop();
});

/** Returns the mistakes in a change of a device's connection. `now` is undefined if the device no longer has one. */
function findMistakes(change: ConnectionChange): string[] {
  const { before, now, hadWorkingLinkAtHome, isCausedByReplacedLink } = change;
  const isLoggedIn = home.store.getState().account.accountToken !== '';
  const possibleMistakes = {
    'has a connection although nobody is logged in': now && !isLoggedIn,
    'is connected, but the app has no client to send it commands': now?.status === 'connected' && !now.client,
    'is connected through the cloud, but with an address at home': now?.type === 'cloud' && now.ipAddress,
    'has swapped a working link at home for the cloud': hadWorkingLinkAtHome && now?.type === 'cloud',
    'has changed its connection because an old, replaced link has ended': isCausedByReplacedLink,
  };

  const id = (now ?? before)?.localDeviceId;
  const route = `from ${before?.type} ${before?.status} to ${now?.type} ${now?.status}`;
  return Object.entries(possibleMistakes)
    .filter(([, hasHappened]) => hasHappened)
    .map(([mistake]) => `${id} ${mistake} (${route})`);
}

it.each(Array.from({ length: 40 }, (_, index) => index + 1))(
  'random failures cause no mistake, and every device is connected at home after the repairs (seed %d)',
  async (seed) => {
    const random = createRandom(seed);
    const makeSomethingHappen = createRandomEvents({
      home,
      random,
      endReplacedLinkOf: connections.endReplacedLinkOf, // reports the end of an old link late
    });
    home.delay = () => (random() < 0.5 ? 0 : random() * 9_000); // of each answer, in milliseconds
    home.start();

    let history = '';
    for (let step = 0; step < 150; step++) {
      history += `${makeSomethingHappen()}\n`;
      await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
      expect(mistakes, history).toEqual([]);
    }

    repairEverything();
    await vi.advanceTimersByTimeAsync(60_000);

    expect(allRoutes(), history).toEqual({
      lamp: 'local connected',
      'lamp-unknown-to-cloud': 'local connected',
      'newer-lamp': 'local connected',
    });
    expect(home.sockets.size, history).toBe(2); // the newer lamp needs none
    expect(mistakes, history).toEqual([]);
  },
);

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
