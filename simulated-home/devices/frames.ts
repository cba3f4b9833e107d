/**
 * Packs payloads into frames that start with their length, and finds the frames again in a stream
 * whose chunks can end anywhere.
 */
export const FrameType = { plain: 0, iv: 1, encrypted: 2 } as const;

export interface Frame {
  type: number;
  payload: Buffer;
}

const HEADER_BYTES = 4;

/** Encodes a frame: the length of the payload (16 bits, big-endian), a zero byte, the type and the payload. */
export function encodeFrame(type: number, payload: Buffer): Buffer {
  if (payload.length > 0xffff) throw new RangeError('The message is too long for one frame');
  const header = Buffer.alloc(HEADER_BYTES);
  header.writeUInt16BE(payload.length, 0);
  header[3] = type;
  return Buffer.concat([header, payload]);
}

export class FrameReader {
  #rest: Buffer = Buffer.alloc(0);

  push(chunk: Buffer): Frame[] {
    this.#rest = Buffer.concat([this.#rest, chunk]);
    const frames: Frame[] = [];
    // One chunk can complete several frames, or none.
    while (this.#rest.length >= HEADER_BYTES) {
      const end = HEADER_BYTES + this.#rest.readUInt16BE(0);
      // With a payload length of 5, the frame ends at 9, so 6 received bytes wait until a later
      // push brings the rest.
      if (this.#rest.length < end) break;
      frames.push({ type: this.#rest[3]!, payload: this.#rest.subarray(HEADER_BYTES, end) });
      this.#rest = this.#rest.subarray(end);
    }
    return frames;
  }
}
