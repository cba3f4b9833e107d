import { onTestFinished } from 'vitest';
import { createRandom } from '../../managers/testing/createRandom';
import { conversation } from './recordedConversation';

/** Creates up to 2000 random bytes, in chunks as a network could deliver them. */
export const createRandomBytes = (seed: number): Uint8Array[] =>
  createChunks(seed, (random) => {
    const length = 1 + Math.floor(random() * 2000);
    return Uint8Array.from({ length }, () => Math.floor(random() * 256));
  });

/** Returns what a lamp has sent in a recorded conversation, but with up to three wrong bytes, and in chunks. */
export const damageConversation = (seed: number): Uint8Array[] =>
  createChunks(seed, (random) => {
    const damaged = Uint8Array.from(conversation.bytesFromLamp);
    for (let count = Math.floor(random() * 4); count > 0; count--)
      damaged[Math.floor(random() * damaged.length)] = Math.floor(random() * 256);
    return damaged;
  });

function createChunks(seed: number, createStream: (random: () => number) => Uint8Array): Uint8Array[] {
  const random = createRandom(1_000_000 * seed); // with small seeds, the first number is always close to 0
  const stream = createStream(random);
  const chunks: Uint8Array[] = [];
  for (let start = 0; start < stream.length; ) {
    const end = start + 1 + Math.floor(random() * 200);
    chunks.push(stream.subarray(start, end));
    start = end;
  }
  return chunks;
}

/** Returns a list to which all unhandled errors of the current test are added. */
export function recordUnhandledErrors(): unknown[] {
  const errors: unknown[] = [];
  const record = (error: unknown) => void errors.push(error);
  process.on('unhandledRejection', record);
  onTestFinished(() => void process.off('unhandledRejection', record));
  return errors;
}
