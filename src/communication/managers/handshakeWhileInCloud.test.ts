import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ManualDevice } from './testing/ManualDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * To connect at home, a lamp sends its identification, then its half of the initialisation vectors, and at last an
 * encrypted report, which proves that it has the right key. Until then, the app keeps using the cloud.
 */

let home: PretendHome;
/** Sends only what a test passes to `send`. */
let lamp: ManualDevice;

beforeEach(async () => {
  home = new PretendHome(); // with fake timers
  lamp = home.addManualDevice('lamp');
  await startAndConnectThroughCloud();
  home.connect(lamp); // opens a socket, so the handshake at home can begin
});
afterEach(() => home.stop());

async function startAndConnectThroughCloud(): Promise<void> {
  lamp.answersAtHome = false;
  home.start();
  await vi.advanceTimersByTimeAsync(8_000);
  expect(home.routeTo(lamp)).toBe('cloud connected');
  lamp.answersAtHome = true;
}

describe('the connection through the cloud', () => {
  it('stays during a handshake at home', async () => {
    const cloudConnection = home.connectionTo(lamp);
    await lamp.send(lamp.identification());

    expect(home.connectionTo(lamp)).toBe(cloudConnection);
  });

  it.each([
    ['hangs up', () => home.hangUp(lamp)],
    ['resets its socket', () => home.hangUp(lamp, 'reset')],
    ['sends nothing for ten seconds', () => vi.advanceTimersByTimeAsync(10_000)],
  ])('stays if the lamp %s during a handshake, which can then be repeated', async (_, interrupt) => {
    const cloudConnection = home.connectionTo(lamp);
    await lamp.send(lamp.identification());
    await interrupt();
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    home.connect(lamp);
    await lamp.completeHandshake();
    expect(home.routeTo(lamp)).toBe('local connected');
  });
});

describe('a lamp that has not proved its key within three seconds', () => {
  beforeEach(async () => {
    home.forgetCalls(); // from before the handshake
    await lamp.send(lamp.identification());
    await lamp.send(lamp.halfOfVectors());
    await vi.advanceTimersByTimeAsync(3_000);
  });

  it('keeps its connection through the cloud', () => {
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('is asked by broadcast to connect again, every second and up to 15 times', () => {
    const broadcasts = home.seriesOfCalls();
    expect(broadcasts).toEqual([{ repeat: 15, interval: 1_000 }]);
  });

  it('connects at home when it answers a broadcast and proves its key', async () => {
    await vi.advanceTimersByTimeAsync(1_000); // the next broadcast makes the lamp open a new socket
    await lamp.completeHandshake();

    expect(home.routeTo(lamp)).toBe('local connected');
  });
});
