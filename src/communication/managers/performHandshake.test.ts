import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope } from '../framing/packet';
import type { ManualDevice } from './testing/ManualDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
/** A lamp that connects to the phone, but sends its part of the handshake only when a test says so. */
let lamp: ManualDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addManualDevice('lamp');
});
afterEach(() => home.stop());

describe('the handshake of a lamp', () => {
  beforeEach(() => home.startAndConnect());

  it('begins when the lamp has sent its whole identification', async () => {
    const [identification] = lamp.outbox.splice(0);

    await lamp.send(identification!.subarray(0, 9));
    expect(home.routeTo(lamp)).not.toBe('local connecting');

    await lamp.send(identification!.subarray(9));
    expect(home.routeTo(lamp)).toBe('local connecting');
  });

  it('ends with a link, even if the lamp’s first message arrives in the same chunk as its last step', async () => {
    await lamp.send(); // identifies the lamp
    lamp.reportState({ status: 'on' });
    expect(lamp.outbox).toHaveLength(2); // the lamp's half of the initialisation vectors, and the report

    await lamp.send();

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.shownState(lamp)).toMatchObject({ status: 'on' });
    expect(lamp.receivedTypes).toEqual(['request']);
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
    const start = new Uint8Array(8192);
    start.set([0xff, 0xff]); // the length of the packet
    await lamp.send(start);
    expect(lamp.sockets).toContain(socket);

    await lamp.send(Uint8Array.of(0));
    expect(lamp.sockets).not.toContain(socket);
  });
});

describe('an unfinished handshake', () => {
  beforeEach(async () => {
    lamp.isFrozen = true;
    home.start();
    await vi.advanceTimersByTimeAsync(8_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    lamp.isFrozen = false;
    home.connect(lamp);
  });

  it.each<[string, () => unknown]>([
    ['is ended by the lamp', () => home.hangUp(lamp)],
    ['is cut off', () => home.hangUp(lamp, 'reset')],
    ['is never continued', () => vi.advanceTimersByTimeAsync(10_000)],
  ])('that %s keeps the connection through the cloud, and lets the lamp reconnect', async (_, stop) => {
    const cloudConnection = home.connectionTo(lamp);
    await lamp.send();
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    await stop();
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    home.connect(lamp);
    await lamp.completeHandshake();
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('makes the app call the lamp again if the lamp has not proved its key', async () => {
    home.forgetCalls();

    await lamp.send(); // identifies the lamp
    await lamp.send(); // completes the initialisation vectors
    await vi.advanceTimersByTimeAsync(3_000);

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.seriesOfCalls()).toEqual([{ repeat: 15, interval: 1_000 }]);

    await vi.advanceTimersByTimeAsync(1_000);
    await lamp.completeHandshake();
    expect(home.routeTo(lamp)).toBe('local connected');
  });
});
