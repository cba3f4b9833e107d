import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { mapEntries } from '#/core/mapEntries';
import { createRandom } from '#/core/testing/createRandom';
import { BaseDeviceClient } from '../clients/BaseDeviceClient';
import type { Connection } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { PretendHome } from './testing/PretendHome';
import { createRandomEvents } from './testing/randomEvents';

const SEEDS = Array.from({ length: 40 }, (_, index) => index + 1);

// Lamps lose power, the phone leaves the Wi-Fi, the cloud goes down, the user logs out, and all of them come back.
describe.each(SEEDS)('with 150 failures and repairs in random order (seed %d), the app', (seed) => {
  let home: PretendHome;
  /** Everything that has happened, as sentences. */
  let history: string[];
  /** Every change of a lamp's connection. */
  const changes: ConnectionChange[] = [];
  /** The latest events before each change that was caused by the end of a link that a lamp no longer used. */
  const changesByOldLinks: string[][] = [];
  let stopRecording: () => void;

  beforeAll(async () => {
    home = new PretendHome();
    home.addDevice('lamp');
    home.addDevice('lamp-unknown-to-cloud', { cloudDeviceId: undefined });
    home.addNewerDevice('newer-lamp'); // serves requests, instead of opening a socket to the phone
    const random = createRandom(seed);
    const events = createRandomEvents(home, random);
    history = events.history;
    stopRecording = recordChanges();
    const oldLinks = vi.spyOn(BaseDeviceClient.prototype, 'release').mock.contexts as BaseDeviceClient[];

    home.delay = () => (random() < 0.5 ? 0 : random() * 9_000); // of each answer, in milliseconds
    home.start();
    for (let step = 0; step < 150; step++) {
      if (random() < 0.25) events.disturbPhone();
      else events.disturbDevice();
      if (random() < 0.05) endLinks(oldLinks);
      await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
    }
    events.repairEverything();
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

  it('never connects a lamp while nobody is logged in', () => {
    expect(changes.filter(({ status, isLoggedIn }) => status && !isLoggedIn)).toEqual([]);
  });

  it('never shows a lamp as connected without a way to send it commands', () => {
    expect(changes.filter(({ status, hasClient }) => status === 'connected' && !hasClient)).toEqual([]);
  });

  it('never gives a connection through the cloud an address at home', () => {
    expect(changes.filter(({ type, ipAddress }) => type === 'cloud' && ipAddress)).toEqual([]);
  });

  it('never moves a lamp to the cloud while its link at home works', () => {
    expect(changes.filter(({ type, hadWorkingLink }) => type === 'cloud' && hadWorkingLink)).toEqual([]);
  });

  it('never changes a lamp’s new connection when its old one ends', () => {
    expect(changesByOldLinks).toEqual([]);
  });

  it('connects every lamp at home after the last repair', () => {
    const { connections } = useConnectionStore.getState();
    const routes = mapEntries(connections, ({ type, status }) => `${type} ${status}`);
    expect(routes, history.join('\n')).toEqual({
      lamp: 'local connected',
      'lamp-unknown-to-cloud': 'local connected',
      'newer-lamp': 'local connected',
    });
    expect(home.sockets.size, history.join('\n')).toBe(2); // the newer lamp needs no socket
  });

  /** Returns a function that stops the recording. */
  function recordChanges(): () => void {
    const endedLinks = vi.spyOn(BaseDeviceClient.prototype, 'disconnect').mock.contexts;
    return useConnectionStore.subscribe(({ connections }, { connections: connectionsBefore }) => {
      for (const id of home.devices.keys()) {
        const [before, connection] = [connectionsBefore[id], connections[id]];
        if (before === connection) continue;
        const { type, status, ipAddress, client } = connection ?? {};
        history.push(`  the connection of ${id} is now: ${type} ${status}`);
        const wasConnectedAtHome = before?.type === 'local' && before.status === 'connected';
        changes.push({
          type,
          status,
          ipAddress,
          hasClient: client !== undefined,
          hadWorkingLink: wasConnectedAtHome && !endedLinks.includes(before.client),
          isLoggedIn: home.store.getState().account.accountToken !== '',
          latestEvents: history.slice(-20),
        });
      }
    });
  }

  /** Lets the phone notice only now that links have ended which were replaced long ago. */
  function endLinks(oldLinks: BaseDeviceClient[]): void {
    const before = useConnectionStore.getState().connections;
    for (const client of [...oldLinks]) client.disconnect(); // a copy, because a fault could add further ones
    if (useConnectionStore.getState().connections !== before) changesByOldLinks.push(history.slice(-20));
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
