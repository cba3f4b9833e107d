import { randomUUID } from 'node:crypto';
import { mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/** Puts a folder's own entries on the disk: a new name is lost in a power cut until then. */
export async function syncFolder(folder: string): Promise<void> {
  if (process.platform === 'win32') return; // it sees to that by itself, and refuses to be asked
  const handle = await open(folder);
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}

/** Makes a folder that only the user can read, with all folders above it, and keeps them through a power cut. */
export async function makeFolder(folder: string): Promise<void> {
  const first = await mkdir(folder, { recursive: true, mode: 0o700 });
  if (!first) return;
  for (let made = folder; ; made = dirname(made)) {
    await syncFolder(dirname(made));
    if (made === first) return;
  }
}

/** Files are written here first, on the same disk, and moved to their place when they are whole. */
export interface Incoming {
  /** A name that nobody else uses. */
  newPath(): string;
  /** Gives `file` this content: after a power cut it holds the old content or the new one, never a mixture. */
  replace(file: string, content: Uint8Array): Promise<void>;
}

/** Opens the folder for unfinished files and throws away what an earlier run left there. */
export async function openIncoming(folder: string): Promise<Incoming> {
  await rm(folder, { recursive: true, force: true });
  await makeFolder(folder);
  const newPath = () => join(folder, randomUUID());
  return {
    newPath,
    async replace(file, content) {
      const unfinished = newPath();
      try {
        const handle = await open(unfinished, 'wx', 0o600);
        try {
          await handle.writeFile(content);
          await handle.sync();
        } finally {
          await handle.close();
        }
        await rename(unfinished, file);
      } catch (error) {
        await rm(unfinished, { force: true });
        throw error;
      }
      await syncFolder(dirname(file));
    },
  };
}
