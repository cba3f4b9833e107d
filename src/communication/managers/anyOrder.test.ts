import { beforeAll, describe, expect, it, vi } from 'vitest';
import type { Connection } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import { followConnections } from './testing/followConnections';
import { PretendHome } from './testing/PretendHome';
import { createRandomEvents } from './testing/randomEvents';
import { repairEverything } from './testing/repairEverything';

// Lamps, the phone, its network and the cloud fail and recover in random order. Finally, everything is repaired.
const SEEDS = Array.from({ length: 40 }, (_, index) => index + 1);

/** A change of a lamp's connection. */
interface RecordedChange {
  /** The new connection, or undefined if the lamp no longer has one. */
  now: Connection | undefined;
  isLoggedIn: boolean;
  /** Whether the lamp was connected at home until then, and nothing had reported the end of that link. */
  hadWorkingLinkAtHome: boolean;
  /** Whether the cause was the end of a link that the lamp no longer used. */
  isCausedByEndOfReplacedLink: boolean;
  /** What had happened until then, for the message of a failed test. */
  history: string;
}

describe.each(SEEDS)('random failures (seed %d)', (seed) => {
  let changes: RecordedChange[];
  let afterRepair: { routes: Record<string, string>; socketCount: number };
  let history: string;

  beforeAll(async () => {
    ({ changes, afterRepair, history } = await failAtRandomAndRepair(seed));
  });

  it('leave no connection after a logout', () => {
    for (const { isLoggedIn, now, history } of changes)
      if (!isLoggedIn) expect(now?.status, history).toBeUndefined();
  });

  it('leave no connected lamp without a client, which sends its commands', () => {
    for (const { now, history } of changes)
      if (now?.status === 'connected') expect(now.client, history).toBeTruthy();
  });

  it('give no connection through the cloud an address at home', () => {
    for (const { now, history } of changes)
      if (now?.type === 'cloud') expect(now.ipAddress, history).toBeFalsy();
  });

  it('never replace a working link at home by the cloud', () => {
    for (const { hadWorkingLinkAtHome, now, history } of changes)
      if (hadWorkingLinkAtHome) expect(now?.type, history).not.toBe('cloud');
  });

  it('change no connection when a replaced link ends', () => {
    for (const { isCausedByEndOfReplacedLink, history } of changes)
      expect(isCausedByEndOfReplacedLink, history).toBe(false);
  });

  it('do not keep a lamp from connecting at home after the repair', () => {
    expect(afterRepair.routes, history).toEqual({
      lamp: 'local connected',
      'lamp-unknown-to-cloud': 'local connected',
      'newer-lamp': 'local connected',
    });
    expect(afterRepair.socketCount, history).toBe(2); // the newer lamp needs none
  });
});

it('random failures include logouts, both routes to a lamp, and ends of replaced links', async () => {
  const { changes, history, replacedLinkEnds } = await failAtRandomAndRepair(3); // one of the seeds above

  const connections = changes.map(({ now }) => now && `${now.type} ${now.status}`);
  expect(connections).toContain('local connected');
  expect(connections).toContain('cloud connected');
  expect(history).toContain('the user logs out');
  expect(replacedLinkEnds).toBeGreaterThan(0);
});

async function failAtRandomAndRepair(seed: number) {
  const home = new PretendHome();
  home.addDevice('lamp');
  home.addDevice('lamp-unknown-to-cloud', { cloudDeviceId: undefined });
  home.addNewerDevice('newer-lamp'); // serves requests, instead of opening a socket to the phone

  let history = '';
  const changes: RecordedChange[] = [];
  const { endReplacedLinkOf, countReplacedLinkEnds, stop } = followConnections((change) => {
    const { localDeviceId } = (change.now ?? change.before)!;
    history += `  the connection of ${localDeviceId} changes\n`;
    const isLoggedIn = home.store.getState().account.accountToken !== '';
    changes.push({ ...change, isLoggedIn, history });
  });

  try {
    const random = createRandom(seed);
    const makeSomethingHappen = createRandomEvents({ home, random, endReplacedLinkOf });
    home.delay = () => (random() < 0.5 ? 0 : random() * 9_000); // of each answer, in milliseconds
    home.start();
    for (let step = 0; step < 150; step++) {
      history += `${makeSomethingHappen()}\n`;
      await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
    }
    repairEverything(home);
    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(60_000);
    const afterRepair = { routes: allRoutes(), socketCount: home.sockets.size };
    return { changes, history, afterRepair, replacedLinkEnds: countReplacedLinkEnds() };
  } finally {
    stop();
    home.stop();
  }
}

/** Returns the type and status of every connection, by the lamp's id. */
function allRoutes(): Record<string, string> {
  const { connections } = useConnectionStore.getState();
  const routes = Object.entries(connections).map(([id, { type, status }]) => [id, `${type} ${status}`]);
  return Object.fromEntries(routes);
}
