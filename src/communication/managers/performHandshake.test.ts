import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope } from '../framing/packet';
import type { ManualDevice } from './testing/ManualDevice';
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

beforeEach(async () => {
  home = new PretendHome();
  lamp = home.addManualDevice('lamp');
  home.start();
  await vi.advanceTimersByTimeAsync(0);
  home.connect(lamp);
});
afterEach(() => home.stop());

describe('the handshake of a lamp', () => {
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
    await lamp.send(lamp.identification());
    await lamp.send(lamp.halfOfVectors(), lamp.report({ status: 'on' }));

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
