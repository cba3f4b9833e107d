import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import type { Connection } from '../connections/connection';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { envelope, extract, PacketType } from '../framing/packet';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * When a lamp connects to the phone, it sends three packets. In these tests, they only arrive when the test delivers them:
 *
 *     await deliver(takePacket(IDENTIFICATION)); // contains the lamp's id
 *     await deliver(takePacket(VECTORS)); // from now on, all packets are encrypted
 *     await deliver(takePacket(REPORT)); // the state that the app requests; proves that the lamp has the right key
 */
const { PLAIN: IDENTIFICATION, IV: VECTORS, ENCRYPTED: REPORT } = PacketType;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
  lamp.heldPackets = [];
});

/** Returns the next packet that the lamp has sent, but the phone hasn't received. */
function takePacket(type: PacketType): Uint8Array {
  const packet = lamp.heldPackets?.shift();
  if (!packet || extract(packet).type !== type)
    throw new Error(`The next packet is not of type ${PacketType[type]}`);
  return packet;
}

/** Delivers data from the lamp to the phone, all at the same moment. */
async function deliver(...data: Uint8Array[]): Promise<void> {
  const [socket] = lamp.sockets;
  home.phone.tcpData(socket!.id, Uint8Array.from(Buffer.concat(data)));
  await vi.advanceTimersByTimeAsync(0);
}

describe('the handshake of a lamp', () => {
  beforeEach(async () => {
    home.start();
    await vi.advanceTimersByTimeAsync(0); // the phone now accepts connections
    home.connect(lamp);
  });

  it('begins when the lamp’s whole identification has arrived', async () => {
    const identification = takePacket(IDENTIFICATION);
    await deliver(identification.subarray(0, 9));
    expect(home.routeTo(lamp)).toBe('none');

    await deliver(identification.subarray(9));
    expect(home.routeTo(lamp)).toBe('local connecting');
  });

  it('succeeds if the lamp’s vectors and its report arrive together', async () => {
    const [socket] = lamp.sockets;
    await deliver(takePacket(IDENTIFICATION));
    socket!.link!.send({ type: 'status', status: 'on' }); // without waiting for a request
    await deliver(takePacket(VECTORS), takePacket(REPORT));

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.shownState(lamp)).toMatchObject({ status: 'on' });
  });

  it('includes only one request for the lamp’s state', async () => {
    await deliver(takePacket(IDENTIFICATION));
    await deliver(takePacket(VECTORS));
    await deliver(takePacket(REPORT));

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(lamp.takeMessageTypes()).toEqual(['request']);
  });

  it('fails if the user removes the lamp in the meantime', async () => {
    await deliver(takePacket(IDENTIFICATION));
    await deliver(takePacket(VECTORS));
    home.store.dispatch(deviceActions.removeDevice(lamp.record));
    await deliver(takePacket(REPORT));

    expect(home.routeTo(lamp)).not.toContain('local');
    expect(lamp.sockets.size).toBe(0); // closed by the app
  });

  it('fails ten seconds after the lamp has connected, even if the lamp sends another message', async () => {
    const [socket] = lamp.sockets; // just opened
    const otherMessage = envelope('{}');

    await vi.advanceTimersByTimeAsync(9_000);
    await deliver(otherMessage);
    expect(lamp.sockets).toContain(socket);

    await vi.advanceTimersByTimeAsync(1_000);
    expect(lamp.sockets).not.toContain(socket); // closed by the app
  });

  it('fails at once if the lamp sends more than 8 KB without completing a packet', async () => {
    const first8KB = new Uint8Array(8_192);
    first8KB.set([0xff, 0xff]); // a packet begins with its length, here 64 KB
    await deliver(first8KB);
    expect(lamp.sockets.size).toBe(1);

    const oneMoreByte = Uint8Array.of(0);
    await deliver(oneMoreByte);
    expect(lamp.sockets.size).toBe(0); // closed by the app
  });
});

describe('a lamp that is connected through the cloud, and begins a handshake at home,', () => {
  let cloudConnection: Connection | undefined;

  beforeEach(async () => {
    lamp.answersAtHome = false;
    await home.startAndFinishSearching();
    expect(home.routeTo(lamp)).toBe('cloud connected');
    cloudConnection = home.connectionTo(lamp);

    lamp.answersAtHome = true;
    home.connect(lamp);
    await deliver(takePacket(IDENTIFICATION));
  });

  it('keeps its connection until the handshake is complete', async () => {
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    await deliver(takePacket(VECTORS));
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    await deliver(takePacket(REPORT));
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it.each([
    ['hangs up', () => home.hangUp(lamp)],
    ['resets its socket', () => home.hangUp(lamp, 'reset')],
    ['sends nothing for ten seconds', () => vi.advanceTimersByTimeAsync(10_000)],
  ])('keeps its connection if it then %s, and can try again', async (_, interruptHandshake) => {
    await interruptHandshake();
    expect(home.connectionTo(lamp)).toBe(cloudConnection);

    lamp.heldPackets = undefined; // the lamp now sends all its packets
    home.connect(lamp);
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  // A stranger's device couldn't send the report, because it doesn't have the lamp's key.
  it('stays connected through the cloud if it sends no report within three seconds, and is called again', async () => {
    home.takeSignals(repeatBroadcastSignal); // the start of the app has also called the lamp
    await deliver(takePacket(VECTORS));
    await vi.advanceTimersByTimeAsync(3_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.takeSignals(repeatBroadcastSignal)).toEqual([{ repeat: 15, interval: 1_000 }]);

    lamp.heldPackets = undefined; // the lamp now sends all its packets
    await vi.advanceTimersByTimeAsync(1_000); // until the next call
    expect(home.routeTo(lamp)).toBe('local connected');
  });
});
