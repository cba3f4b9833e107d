import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope } from '../framing/packet';
import type { ManualDevice } from './testing/ManualDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * When a lamp connects to the phone, it sends three things:
 * 1. its identification,
 * 2. its half of the initialisation vectors, with which the encryption starts (the phone sends the other half),
 * 3. an encrypted report, which proves that the lamp has the right key. The app uses the link from then on.
 */

let home: PretendHome;
/** Connects to the phone, but sends only what a test passes to `send`. */
let lamp: ManualDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addManualDevice('lamp');
});
afterEach(() => home.stop());

describe('the handshake of a lamp', () => {
  beforeEach(() => home.startAndConnect());

  it('begins when the lamp’s whole identification has arrived', async () => {
    const identification = lamp.identification();

    await lamp.send(identification.subarray(0, 9));
    expect(home.routeTo(lamp)).not.toBe('local connecting');

    await lamp.send(identification.subarray(9));
    expect(home.routeTo(lamp)).toBe('local connecting');
  });

  it('succeeds even if its last packet and the first report arrive together', async () => {
    await lamp.send(lamp.identification());
    await lamp.send(lamp.halfOfVectors(), lamp.report({ status: 'on' }));

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.shownState(lamp)).toMatchObject({ status: 'on' });
    expect(lamp.receivedTypes).toEqual(['request']); // the app has requested the lamp's state once
  });

  it('fails after ten seconds, even if the lamp keeps sending other messages', async () => {
    home.hangUp(lamp);
    home.connect(lamp); // the ten seconds begin now
    const [socket] = lamp.sockets;
    for (let second = 1; second <= 9; second++) {
      await vi.advanceTimersByTimeAsync(1_000);
      await lamp.send(envelope('{}'));
    }
    expect(lamp.sockets).toContain(socket);

    await vi.advanceTimersByTimeAsync(1_000);
    expect(lamp.sockets).not.toContain(socket);
  });

  it('fails at once if the lamp sends more than 8 KB without completing a packet', async () => {
    const [socket] = lamp.sockets;
    const exactly8KB = new Uint8Array(8_192);
    exactly8KB.set([0xff, 0xff]); // announces a packet of 64 KB, so this isn't all of it

    await lamp.send(exactly8KB);
    expect(lamp.sockets).toContain(socket);

    const oneMoreByte = Uint8Array.of(0);
    await lamp.send(oneMoreByte);
    expect(lamp.sockets).not.toContain(socket);
  });
});

describe('a lamp that is connected through the cloud', () => {
  beforeEach(async () => {
    lamp.answersAtHome = false;
    home.start();
    await vi.advanceTimersByTimeAsync(8_000); // the first connections through the cloud follow after 7 seconds
    expect(home.routeTo(lamp)).toBe('cloud connected');

    lamp.answersAtHome = true;
    home.connect(lamp); // the handshake at home can begin
  });

  describe.each<[string, () => unknown]>([
    ['it hangs up', () => home.hangUp(lamp)],
    ['the socket breaks', () => home.hangUp(lamp, 'reset')],
    ['it sends nothing for ten seconds', () => vi.advanceTimersByTimeAsync(10_000)],
  ])('if %s during a handshake at home,', (_, interruptHandshake) => {
    it('keeps its connection through the cloud', async () => {
      const cloudConnection = home.connectionTo(lamp);
      await lamp.send(lamp.identification());
      expect(home.connectionTo(lamp)).toBe(cloudConnection);

      await interruptHandshake();
      expect(home.connectionTo(lamp)).toBe(cloudConnection);
    });

    it('can repeat the handshake', async () => {
      await lamp.send(lamp.identification());
      await interruptHandshake();

      home.connect(lamp);
      await lamp.completeHandshake();
      expect(home.routeTo(lamp)).toBe('local connected');
    });
  });

  describe('if it never proves its key in a handshake at home,', () => {
    beforeEach(async () => {
      home.forgetCalls();
      await lamp.send(lamp.identification());
      await lamp.send(lamp.halfOfVectors());
      // The app waits two seconds for a report, and one for the answer to a ping.
      await vi.advanceTimersByTimeAsync(3_000);
    });

    it('keeps its connection through the cloud', () => {
      expect(home.routeTo(lamp)).toBe('cloud connected');
    });

    it('is called by the app again, every second and up to 15 times', () => {
      expect(home.seriesOfCalls()).toEqual([{ repeat: 15, interval: 1_000 }]);
    });

    it('connects at home when it answers a call and proves its key', async () => {
      await vi.advanceTimersByTimeAsync(1_000); // until the next call
      await lamp.completeHandshake();

      expect(home.routeTo(lamp)).toBe('local connected');
    });
  });
});
