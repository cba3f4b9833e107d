import { createHash } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type Incoming, makeFolder, syncFolder } from './durableFiles.ts';

export interface KeyValueFiles {
  get(instance: string, key: string): Promise<Uint8Array | null>;
  /** Resolves once this value, or a newer one, would survive a power cut. */
  set(instance: string, key: string, value: Uint8Array): Promise<void>;
  remove(instance: string, key: string): Promise<void>;
  /** Resolves when all writes so far have finished or failed. */
  settle(): Promise<unknown>;
}

/** The writes of one file. `newest` is its latest content, or null if the file has to be deleted. */
interface FileWrites {
  newest: Uint8Array | null;
  running: Promise<void>;
  next: Promise<void> | null;
}

/**
 * Stores values by key, each in a file of its own. Writes of the same key run one at a time. If several are waiting,
 * only the newest is written.
 */
export async function openKeyValueFiles(folder: string, incoming: Incoming): Promise<KeyValueFiles> {
  await makeFolder(folder);
  const writes = new Map<string, FileWrites>();

  async function write(file: string, content: Uint8Array | null) {
    if (content !== null) return incoming.replace(file, content);
    await rm(file, { force: true });
    await syncFolder(folder);
  }

  function scheduleWrite(file: string, content: Uint8Array | null): Promise<void> {
    const entry = writes.get(file) ?? { newest: null, running: Promise.resolve(), next: null };
    writes.set(file, entry);
    entry.newest = content;
    entry.next ??= entry.running
      .catch(() => {}) // already reported to the callers of the previous write
      .then(() => {
        entry.running = write(file, entry.newest).finally(() => {
          if (!entry.next) writes.delete(file);
        });
        entry.next = null;
        return entry.running;
      });
    return entry.next;
  }

  return {
    async get(instance, key) {
      const file = join(folder, fileName(instance, key));
      const waiting = writes.get(file);
      if (waiting) return waiting.newest;
      try {
        return await readFile(file);
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
        throw error;
      }
    },
    set: (instance, key, value) => scheduleWrite(join(folder, fileName(instance, key)), value),
    remove: (instance, key) => scheduleWrite(join(folder, fileName(instance, key)), null),
    settle: () => Promise.allSettled(Array.from(writes.values(), ({ next, running }) => next ?? running)),
  };
}

/**
 * Returns a name that starts with readable text, to help people find a file. The hash makes the name unique and safe
 * for any key.
 */
function fileName(instance: string, key: string): string {
  const readable = `${instance}.${key}`.replace(/[^a-z0-9_.-]+/gi, '_').slice(0, 80);
  const hash = createHash('sha256')
    .update(JSON.stringify([instance, key]))
    .digest('hex')
    .slice(0, 32);
  return `${readable}.${hash}`;
}
