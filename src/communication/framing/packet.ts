/** What a packet carries, as its header says. */
export enum PacketType {
  /** JSON that anybody can read. */
  PLAIN,
  /** The sender's half of the first initialisation vectors. */
  IV,
  /** Encrypted JSON. */
  ENCRYPTED,
  /** Part of the protocol, but not used by the app. */
  PING,
}

/** Length of the payload (16 bits, big-endian), protocol, type. */
const HEADER_BYTES = 4;
const MAX_PAYLOAD_BYTES = 0xffff;
const SPACE = 0x20;

export interface ExtractedPacket {
  length: number;
  protocol: number;
  type: number;
  /** As much of the payload as has arrived. */
  data: Uint8Array;
  isComplete: boolean;
  /** What follows a complete packet, if anything does. */
  remainingData?: Uint8Array;
}

const encoder = new TextEncoder();

/** Puts a header before a payload; fails when it is too long for one packet. */
export function envelope(payload: string | Uint8Array, type = PacketType.PLAIN, protocol = 0): Uint8Array {
  const bytes = typeof payload === 'string' ? encoder.encode(payload) : payload;
  if (bytes.length > MAX_PAYLOAD_BYTES) throw new RangeError('The message is too long for one packet');
  const packet = new Uint8Array(HEADER_BYTES + bytes.length);
  packet.set([bytes.length >> 8, bytes.length & 0xff, protocol, type]);
  packet.set(bytes, HEADER_BYTES);
  return packet;
}

/** Takes the first packet off a stream. A header with nothing behind it is incomplete even if it announces nothing. */
export function extract(stream: Uint8Array): ExtractedPacket {
  const [high = 0, low = 0, protocol = 0, type = 0] = stream;
  if (stream.length < HEADER_BYTES) {
    return { length: 0, protocol: 0, type: 0, data: new Uint8Array(), isComplete: false };
  }
  const length = (high << 8) | low;
  const end = HEADER_BYTES + length;
  const isComplete = stream.length > HEADER_BYTES && stream.length >= end;
  const packet = { length, protocol, type, data: stream.slice(HEADER_BYTES, end), isComplete };
  return isComplete && stream.length > end ? { ...packet, remainingData: stream.subarray(end) } : packet;
}

/** Fills a text up to whole blocks with spaces, which JSON ignores. */
export function pad(text: string, blockSize = 16): Uint8Array {
  const bytes = encoder.encode(text);
  const padded = new Uint8Array(Math.ceil(bytes.length / blockSize) * blockSize).fill(SPACE);
  padded.set(bytes);
  return padded;
}
