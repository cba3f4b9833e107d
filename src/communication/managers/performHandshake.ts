import { concatBytes } from '@noble/ciphers/utils.js';
import { z } from 'zod';
import type { TcpSocket } from '#/platform/tcp';
import { connectionTimeouts } from '../connectionTimeouts';
import { generatePseudoRandomBytes } from '../framing/aes';
import { envelope, extract, PacketType } from '../framing/packet';

const identSchema = z.object({
  type: z.literal('ident'),
  ident: z.object({
    /** The device's local id. */
    unit_id: z.string().min(1),
    fw_version: z.string().optional().catch(undefined),
  }),
});
export type Ident = z.infer<typeof identSchema>['ident'];

/** The most bytes that are buffered for one packet. The packets of a handshake are far shorter. */
const MOST_BYTES = 8_192;

/** How many random bytes each side contributes to the initialisation vectors. */
const HALF_BYTES = 8;

export interface Keys {
  initialSendingIV: Uint8Array;
  initialReceivingIV: Uint8Array;
  /** Data that arrived in the same chunk as the end of the handshake. */
  receivedBytes: Uint8Array;
}

export interface HandshakeEvents {
  /** Returns whether the device belongs to the home. If not, it gets no answer. */
  identified(ident: Ident): boolean;
  /** Called when the handshake has succeeded. From then on, the socket belongs to the caller. */
  agreed(keys: Keys): void;
  /** Called when the socket was closed or the device took too long. */
  failed(error: Error | null): void;
}

function readIdent(payload: Uint8Array): Ident | undefined {
  try {
    return identSchema.safeParse(JSON.parse(new TextDecoder().decode(payload))).data?.ident;
  } catch {
    return undefined; // not from a device
  }
}

/**
 * Performs the handshake at the start of a device's connection, which is not encrypted. The device identifies itself,
 * and each side generates half of the initialisation vectors. The handshake ends with exactly one call of `agreed` or
 * `failed`.
 */
export function performHandshake(socket: TcpSocket, { identified, agreed, failed }: HandshakeEvents): void {
  const half = generatePseudoRandomBytes(HALF_BYTES);
  let received: Uint8Array = new Uint8Array();
  let isIdentified = false;
  let isOver = false;
  let limit: ReturnType<typeof setTimeout> | undefined;
  const stops: (() => void)[] = [];

  startStep();
  // Data that has already arrived is processed at once, so the handshake may be over by now.
  stops.push(socket.onData(receive), socket.onClose(fail));
  if (isOver) leave();

  /** Restarts the timeout. Only a completed step does that, so other data can't extend it. */
  function startStep(): void {
    clearTimeout(limit);
    limit = setTimeout(fail, connectionTimeouts.handshakeStep, null);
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
        socket.write(envelope(half, PacketType.IV)).catch(() => {}); // `onClose` reports a broken socket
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
