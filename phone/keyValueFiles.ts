import { createHash } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type Incoming, makeFolder, syncFolder } from './durableFiles.ts';

export interface KeyValueFiles {
  get(instance: string, key: string): Promise<Uint8Array | null>;
  /** Completes when the value, or a newer one, would survive a power cut. */
  set(instance: string, key: string, value: Uint8Array): Promise<void>;
  remove(instance: string, key: string): Promise<void>;
  /** Completes when whatever was asked for has reached the disk or failed. */
  settle(): Promise<unknown>;
}

/** What a file is to hold; null when it is to go. */
interface Change {
  newest: Uint8Array | null;
  running: Promise<void>;
  next: Promise<void> | null;
}

/**
 * Contents by key, each in a file of its own. Writes of one key follow each other; while one
 * is on its way to the disk, only the newest of those that wait behind it is written.
 */
export async function openKeyValueFiles(folder: string, incoming: Incoming): Promise<KeyValueFiles> {
  await makeFolder(folder);
  const changes = new Map<string, Change>();

  async function write(file: string, content: Uint8Array | null) {
    if (content !== null) return incoming.replace(file, content);
    await rm(file, { force: true });
    await syncFolder(folder);
  }

  function change(file: string, content: Uint8Array | null): Promise<void> {
    const entry = changes.get(file) ?? { newest: null, running: Promise.resolve(), next: null };
    changes.set(file, entry);
    entry.newest = content;
    entry.next ??= entry.running
      .catch(() => {}) // told to those who asked for that write
      .then(() => {
        entry.running = write(file, entry.newest).finally(() => {
          if (!entry.next) changes.delete(file);
        });
        entry.next = null;
        return entry.running;
      });
    return entry.next;
  }

  return {
    async get(instance, key) {
      const file = join(folder, fileName(instance, key));
      const waiting = changes.get(file);
      if (waiting) return waiting.newest;
      try {
        return await readFile(file);
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
        throw error;
      }
    },
    set: (instance, key, value) => change(join(folder, fileName(instance, key)), value),
    remove: (instance, key) => change(join(folder, fileName(instance, key)), null),
    settle: () => Promise.allSettled(Array.from(changes.values(), ({ next, running }) => next ?? running)),
  };
}

/** Readable for people, and safe whatever the key: only its hash tells two keys apart. */
function fileName(instance: string, key: string): string {
  const readable = `${instance}.${key}`.replace(/[^a-z0-9_.-]+/gi, '_').slice(0, 80);
  const hash = createHash('sha256')
    .update(JSON.stringify([instance, key]))
    .digest('hex')
    .slice(0, 32);
  return `${readable}.${hash}`;
}
