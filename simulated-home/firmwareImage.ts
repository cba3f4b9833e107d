import { createHash } from 'node:crypto';

export interface FirmwareFacts {
  productId: string;
  hardwareRevision: string;
  firmwareVersion: string;
}

const BYTES = 320 * 1024;
const DIGEST_BYTES = 32;
const MARK = 'TOVRA ';

const digestOf = (content: Uint8Array) => createHash('sha256').update(content).digest();

/** Creates a fake firmware image: the facts, random-looking data, and a hash of both. */
export function createFirmwareImage(facts: FirmwareFacts): Uint8Array {
  const image = Buffer.alloc(BYTES);
  const label = `${MARK}${JSON.stringify(facts)}`;
  for (let at = 0; at < BYTES; at += DIGEST_BYTES) digestOf(Buffer.from(`${label} ${at}`)).copy(image, at);
  image.write(`${label}\0`, 0, 'utf8');
  digestOf(image.subarray(0, -DIGEST_BYTES)).copy(image, BYTES - DIGEST_BYTES);
  return image;
}

/** Throws if the image is damaged or incomplete. */
export function readFirmwareImage(image: Buffer): FirmwareFacts {
  const isComplete = digestOf(image.subarray(0, -DIGEST_BYTES)).equals(image.subarray(-DIGEST_BYTES));
  if (!isComplete || image.toString('latin1', 0, MARK.length) !== MARK)
    throw new Error('That is no firmware');
  return JSON.parse(image.toString('utf8', MARK.length, image.indexOf(0)));
}
