import { concatBytes } from '@noble/ciphers/utils.js';
import { z } from 'zod';
import type { TcpSocket } from '#/platform/tcp';
import { connectionTimes } from '../connectionTimes';
import { generatePseudoRandomBytes } from '../framing/aes';
import { envelope, extract, PacketType } from '../framing/packet';

const identSchema = z.object({
  type: z.literal('ident'),
  ident: z.object({
    /** The device's local id. */
    unit_id: z.string().min(1),
    /** The firmware that it runs now. */
    fw_version: z.string().optional().catch(undefined),
  }),
});
export type Ident = z.infer<typeof identSchema>['ident'];

/** No packet of a handshake comes near this length. */
const MOST_BYTES = 8_192;

/** Each side draws this much of the first vectors. */
const HALF_BYTES = 8;

export interface Keys {
  initialSendingIV: Uint8Array;
  initialReceivingIV: Uint8Array;
  /** What arrived behind the handshake. */
  receivedBytes: Uint8Array;
}

export interface HandshakeEvents {
  /** Whether the device is one of ours; only then is it answered. */
  identified(ident: Ident): boolean;
  /** The socket belongs to the caller from now on. */
  agreed(keys: Keys): void;
  /** The socket has ended, or its device took too long. */
  failed(error: Error | null): void;
}

function readIdent(payload: Uint8Array): Ident | undefined {
  try {
    return identSchema.safeParse(JSON.parse(new TextDecoder().decode(payload))).data?.ident;
  } catch {
    return undefined; // no message of a device
  }
}

/**
 * The open part of a device's link: it says who it is, and both sides draw half of the first
 * vectors. Exactly one of `agreed` and `failed` ends it.
 */
export function shakeHands(socket: TcpSocket, { identified, agreed, failed }: HandshakeEvents): void {
  const half = generatePseudoRandomBytes(HALF_BYTES);
  let received: Uint8Array = new Uint8Array();
  let isIdentified = false;
  let isOver = false;
  let limit: ReturnType<typeof setTimeout> | undefined;
  const stops: (() => void)[] = [];

  startStep();
  // What has arrived already is told at once.
  stops.push(socket.onData(receive), socket.onClose(fail));
  if (isOver) leave();

  /** The time runs whatever else keeps coming. */
  function startStep(): void {
    clearTimeout(limit);
    limit = setTimeout(fail, connectionTimes.handshakeStep, null);
  }

  function leave(): void {
    isOver = true;
    clearTimeout(limit);
    for (const stop of stops) stop();
  }

  function fail(error: Error | null): void {
    leave();
    socket.destroy();
    failed(error);
  }

  function receive(chunk: Uint8Array): void {
    received = concatBytes(received, chunk);
    for (;;) {
      const { isComplete, type, data, remainingData } = extract(received);
      if (!isComplete) {
        if (received.length > MOST_BYTES) fail(null);
        return;
      }
      received = remainingData ?? new Uint8Array();
      if (type === PacketType.PLAIN && !isIdentified) {
        const ident = readIdent(data);
        if (!ident || !identified(ident)) continue;
        isIdentified = true;
        startStep();
        socket.write(envelope(half, PacketType.IV)).catch(() => {}); // a broken socket ends by itself
      } else if (type === PacketType.IV && isIdentified && data.length === HALF_BYTES) {
        leave();
        agreed({
          initialSendingIV: concatBytes(half, data),
          initialReceivingIV: concatBytes(data, half),
          receivedBytes: received,
        });
        return;
      }
    }
  }
}
