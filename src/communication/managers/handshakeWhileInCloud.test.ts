import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ManualDevice } from './testing/ManualDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * A lamp that connects to the phone first sends its identification, then its half of the initialisation vectors, and at
 * last an encrypted report, which proves that it has the right key. Until then, the app keeps using the cloud.
 */

let home: PretendHome;
/** Connects to the phone, but sends only what a test passes to `send`. */
let lamp: ManualDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addManualDevice('lamp');
});
afterEach(() => home.stop());

describe('a lamp that is connected through the cloud', () => {
  beforeEach(async () => {
    lamp.answersAtHome = false;
    home.start();
    await vi.advanceTimersByTimeAsync(8_000); // the app tries the cloud every 7 seconds
    expect(home.routeTo(lamp)).toBe('cloud connected');

    lamp.answersAtHome = true;
    home.connect(lamp); // the handshake at home can begin
  });

  const interruptions: [string, () => unknown][] = [
    ['hangs up', () => home.hangUp(lamp)],
    ['resets its socket', () => home.hangUp(lamp, 'reset')],
    ['sends nothing for ten seconds', () => vi.advanceTimersByTimeAsync(10_000)],
  ];

  it.each(interruptions)('stays connected if it %s during a handshake at home', async (_, interrupt) => {
    const cloudConnection = home.connectionTo(lamp); // must not be replaced, not even by a new one through the cloud
    await lamp.send(lamp.identification());
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    await interrupt();
    expect(home.connectionTo(lamp)).toBe(cloudConnection);
  });

  it.each(interruptions)('can repeat a handshake at home in which it %s', async (_, interrupt) => {
    await lamp.send(lamp.identification());
    await interrupt();

    home.connect(lamp);
    await lamp.completeHandshake();
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  describe('after a handshake at home in which it has not proved its key', () => {
    beforeEach(async () => {
      home.forgetCalls(); // only those after the failed handshake count
      await lamp.send(lamp.identification());
      await lamp.send(lamp.halfOfVectors());
      // The app waits two seconds for a report, and one for the answer to a ping.
      await vi.advanceTimersByTimeAsync(3_000);
    });

    it('keeps its connection through the cloud', () => {
      expect(home.routeTo(lamp)).toBe('cloud connected');
    });

    // A call is a broadcast that requests the lamp to connect to the phone.
    it('is called every second, up to 15 times', () => {
      expect(home.seriesOfCalls()).toEqual([{ repeat: 15, interval: 1_000 }]);
    });

    it('connects at home when it answers a call and proves its key', async () => {
      await vi.advanceTimersByTimeAsync(1_000); // until the next call
      await lamp.completeHandshake();

      expect(home.routeTo(lamp)).toBe('local connected');
    });
  });
});
