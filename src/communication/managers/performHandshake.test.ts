import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Connection } from '../connections/connection';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { envelope } from '../framing/packet';
import { ManualDevice } from './testing/ManualDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * When a lamp connects to the phone, it sends three things:
 * 1. its identification,
 * 2. its half of the initialisation vectors, with which the encryption starts,
 * 3. an encrypted report, which proves that the lamp has the right key.
 */

let home: PretendHome;
/** Sends only what a test passes to `send`. */
let lamp: ManualDevice;

beforeEach(() => {
  home = new PretendHome();
  const { record, address } = home.addDevice('lamp');
  lamp = new ManualDevice(record, address);
  home.devices.set('lamp', lamp);
});
afterEach(() => home.stop());

describe('the handshake of a lamp', () => {
  beforeEach(async () => {
    home.start();
    await vi.advanceTimersByTimeAsync(0); // the phone now accepts connections
    home.connect(lamp);
  });

  it('begins when the lamp’s whole identification has arrived', async () => {
    const identification = lamp.identification();

    await lamp.send(identification.subarray(0, 9));
    expect(home.routeTo(lamp)).toBe('none');

    await lamp.send(identification.subarray(9));
    expect(home.routeTo(lamp)).toBe('local connecting');
  });

  it('succeeds if its last packet and the first report arrive together', async () => {
    await lamp.send(lamp.identification());
    await lamp.send(lamp.halfOfVectors(), lamp.report({ status: 'on' }));

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.shownState(lamp)).toMatchObject({ status: 'on' });
  });

  it('is followed by one request for the lamp’s state', async () => {
    await lamp.completeHandshake();

    expect(lamp.receivedTypes).toEqual(['request']);
  });

  it('fails ten seconds after the lamp has connected, even if the lamp sends another message', async () => {
    const [socket] = lamp.sockets; // just opened
    const otherMessage = envelope('{}');

    await vi.advanceTimersByTimeAsync(9_000);
    await lamp.send(otherMessage);
    expect(lamp.sockets).toContain(socket);

    await vi.advanceTimersByTimeAsync(1_000);
    expect(lamp.sockets).not.toContain(socket); // closed by the app
  });

  it('fails at once if the lamp sends more than 8 KB without completing a packet', async () => {
    const [socket] = lamp.sockets;
    const first8KB = new Uint8Array(8_192);
    first8KB.set([0xff, 0xff]); // a packet begins with its length, here 64 KB

    await lamp.send(first8KB);
    expect(lamp.sockets).toContain(socket);

    const oneMoreByte = Uint8Array.of(0);
    await lamp.send(oneMoreByte);
    expect(lamp.sockets).not.toContain(socket); // closed by the app
  });
});

describe('a lamp that is connected through the cloud, and begins a handshake at home,', () => {
  let cloudConnection: Connection | undefined;

  beforeEach(async () => {
    lamp.answersAtHome = false;
    home.start();
    await vi.advanceTimersByTimeAsync(8_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    cloudConnection = home.connectionTo(lamp);

    lamp.answersAtHome = true;
    home.connect(lamp);
    await lamp.send(lamp.identification());
  });

  it('keeps its connection until the handshake is complete', async () => {
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    await lamp.send(lamp.halfOfVectors(), lamp.report({}));
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it.each([
    ['hangs up', () => home.hangUp(lamp)],
    ['resets its socket', () => home.hangUp(lamp, 'reset')],
    ['sends nothing for ten seconds', () => vi.advanceTimersByTimeAsync(10_000)],
  ])('keeps its connection if it then %s, and can try again', async (_, interruptHandshake) => {
    await interruptHandshake();
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    home.connect(lamp);
    await lamp.completeHandshake();
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  // A stranger's device couldn't send the report, because it doesn't have the lamp's key.
  describe('but sends no report within three seconds,', () => {
    beforeEach(async () => {
      home.actions.length = 0; // only actions from now on count
      await lamp.send(lamp.halfOfVectors());
      await vi.advanceTimersByTimeAsync(3_000);
    });

    it('stays connected through the cloud', () => {
      expect(home.routeTo(lamp)).toBe('cloud connected');
    });

    it('is called 15 times, once a second, so that it connects again', () => {
      const calls = home.actions.filter(repeatBroadcastSignal.match);
      expect(calls).toEqual([repeatBroadcastSignal({ repeat: 15, interval: 1_000 })]);
    });

    it('is connected at home if it follows the next call, and now sends the report', async () => {
      await vi.advanceTimersByTimeAsync(1_000);
      expect(lamp.sockets.size).toBe(1); // opened after the call

      await lamp.completeHandshake();

      expect(home.routeTo(lamp)).toBe('local connected');
    });
  });
});
