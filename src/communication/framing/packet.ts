export enum PacketType {
  /** Unencrypted JSON. */
  PLAIN,
  /** The sender's half of the first initialisation vectors. */
  IV,
  ENCRYPTED,
  /** Part of the protocol, but not used by the app. */
  PING,
}

/** The header contains the length of the payload (16 bits, big-endian), the protocol and the type. */
const HEADER_BYTES = 4;
const MAX_PAYLOAD_BYTES = 0xffff;
const SPACE = 0x20;

export interface ExtractedPacket {
  length: number;
  protocol: number;
  type: number;
  /** The part of the payload that has arrived so far. */
  data: Uint8Array;
  isComplete: boolean;
  /** The data after a complete packet. Missing if there is none. */
  remainingData?: Uint8Array;
}

const encoder = new TextEncoder();

/** Returns the payload with a header in front. Throws if the payload is too long for one packet. */
export function envelope(payload: string | Uint8Array, type = PacketType.PLAIN, protocol = 0): Uint8Array {
  const bytes = typeof payload === 'string' ? encoder.encode(payload) : payload;
  if (bytes.length > MAX_PAYLOAD_BYTES) throw new RangeError('The message is too long for one packet');
  const packet = new Uint8Array(HEADER_BYTES + bytes.length);
  packet.set([bytes.length >> 8, bytes.length & 0xff, protocol, type]);
  packet.set(bytes, HEADER_BYTES);
  return packet;
}

/** Reads the first packet of a stream. An empty packet counts as complete only if more data follows its header. */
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

/** Pads a text to whole blocks with spaces, which JSON parsers ignore. */
export function pad(text: string, blockSize = 16): Uint8Array {
  const bytes = encoder.encode(text);
  const padded = new Uint8Array(Math.ceil(bytes.length / blockSize) * blockSize).fill(SPACE);
  padded.set(bytes);
  return padded;
}
