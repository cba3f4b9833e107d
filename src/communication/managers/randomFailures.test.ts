import { expect, it, onTestFinished, vi } from 'vitest';
import { mapEntries } from '#/core/mapEntries';
import { createRandom } from '#/core/testing/createRandom';
import { BaseDeviceClient } from '../clients/BaseDeviceClient';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendHome } from './testing/PretendHome';
import { simulateFailures } from './testing/simulateFailures';

/*
 * Devices lose power, the phone leaves the Wi-Fi, the cloud goes down, the user logs out, and all of them come back, in
 * random order. The same seed always leads to the same order.
 */

const SEEDS = Array.from({ length: 40 }, (_, index) => index + 1);

it.each(SEEDS)('the app handles 200 random failures and repairs of three lamps (seed %d)', async (seed) => {
  const { home, random, history, disturbDevice, disturbPhone, repairEverything } = simulateFailures(seed);
  home.addDevice('lamp');
  home.addDevice('lamp-unknown-to-cloud', { cloudDeviceId: undefined });
  home.addNewerDevice('newer-lamp'); // serves requests, instead of opening a socket to the phone
  const { mistakes, routes, endOldLinks, stopWatching } = watchConnections(home, history);
  onTestFinished(() => {
    stopWatching();
    home.stop();
  });

  const randomDelay = createRandom(seed + 1_000);
  home.delay = () => (randomDelay() < 0.5 ? 0 : randomDelay() * 9_000); // of each answer, in milliseconds
  home.start();
  for (let step = 0; step < 200; step++) {
    if (random() < 0.25) disturbPhone();
    else disturbDevice();
    if (random() < 0.05) endOldLinks();
    await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
  }
  repairEverything();
  await vi.advanceTimersByTimeAsync(60_000);

  expect(mistakes[0]).toEqual(undefined); // the others may only follow from the first
  // Otherwise, this seed would prove little.
  expect([...routes]).toEqual(expect.arrayContaining(['local connected', 'cloud connected']));
  const { connections } = useConnectionStore.getState();
  const finalRoutes = mapEntries(connections, ({ type, status }) => `${type} ${status}`);
  expect(finalRoutes, history.join('\n')).toEqual({
    lamp: 'local connected',
    'lamp-unknown-to-cloud': 'local connected',
    'newer-lamp': 'local connected',
  });
  expect(home.sockets.size, history.join('\n')).toBe(2); // the newer lamp needs no socket
});

/** Checks every change of a connection, and adds it to the history. */
function watchConnections({ store }: PretendHome, history: string[]) {
  /** What the app has done wrong, and the events before that. */
  const mistakes: { mistake: string; latestEvents: string[] }[] = [];
  /** The types and states that connections have had, such as "local connected". */
  const routes = new Set<string>();
  const endedLinks = vi.spyOn(BaseDeviceClient.prototype, 'disconnect').mock.contexts;
  const oldLinks = vi.spyOn(BaseDeviceClient.prototype, 'release').mock.contexts as BaseDeviceClient[];

  const noteIf = (isWrong: boolean, mistake: string) => {
    if (isWrong) mistakes.push({ mistake, latestEvents: history.slice(-20) });
  };

  const unsubscribe = useConnectionStore.subscribe(({ connections }, { connections: connectionsBefore }) => {
    for (const id of new Set([...Object.keys(connections), ...Object.keys(connectionsBefore)])) {
      const [before, connection] = [connectionsBefore[id], connections[id]];
      if (before === connection) continue;
      const { type, status, ipAddress, client } = connection ?? {};
      history.push(`  the connection of ${id} is now: ${type} ${status}`);
      routes.add(`${type} ${status}`);

      const isLoggedIn = store.getState().account.accountToken !== '';
      const wasConnectedAtHome = before?.type === 'local' && before.status === 'connected';
      const hadWorkingLink = wasConnectedAtHome && !endedLinks.includes(before.client);
      noteIf(!!status && !isLoggedIn, 'connects a lamp while nobody is logged in');
      noteIf(status === 'connected' && !client, 'shows a lamp as connected, but can’t send it commands');
      noteIf(type === 'cloud' && !!ipAddress, 'gives a connection through the cloud an address at home');
      noteIf(type === 'cloud' && hadWorkingLink, 'moves a lamp to the cloud although its link at home works');
    }
  });

  return {
    mistakes,
    routes,
    /** Lets the phone notice only now that links have ended which were replaced long ago. */
    endOldLinks() {
      const before = useConnectionStore.getState().connections;
      for (const client of [...oldLinks]) client.disconnect(); // a copy, because a fault could add further ones
      const isChanged = useConnectionStore.getState().connections !== before;
      noteIf(isChanged, 'changes the new connection of a lamp when its old one ends');
    },
    stopWatching() {
      unsubscribe();
      vi.restoreAllMocks();
    },
  };
}
