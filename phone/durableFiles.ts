import { randomUUID } from 'node:crypto';
import { mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/** Whether the phone runs on Windows, where folders can't be flushed by programs and don't need to be. */
const isWindows = process.platform === 'win32';

/** Flushes a folder's entries to disk. Until then, a power cut can undo the creation or renaming of a file. */
export async function syncFolder(folder: string): Promise<void> {
  if (isWindows) return;
  const handle = await open(folder);
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}

/** Creates a folder that only the user can read, and any missing parents. Flushes all of them to disk. */
export async function makeFolder(folder: string): Promise<void> {
  const first = await mkdir(folder, { recursive: true, mode: 0o700 });
  if (!first || isWindows) return;
  for (let made = folder; ; made = dirname(made)) {
    await syncFolder(dirname(made));
    if (made === first) return;
  }
}

/**
 * A temporary folder on the same disk as the phone's data. Files are written there first, and moved to their place once
 * they are complete.
 */
export interface Incoming {
  newPath(): string;
  /** Replaces a file's content atomically: after a power cut, it has either the old or the new content. */
  replace(file: string, content: Uint8Array): Promise<void>;
}

/** Opens the folder for unfinished files, and deletes the files that an earlier run has left there. */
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
