import { lstat, open, readFile, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type Incoming, makeFolder, syncFolder } from './durableFiles.ts';

export interface Documents {
  exists(path: string): Promise<boolean>;
  read(path: string): Promise<Uint8Array>;
  write(path: string, content: Uint8Array): Promise<void>;
  append(path: string, content: Uint8Array): Promise<void>;
  rename(from: string, to: string): Promise<void>;
  delete(path: string): Promise<void>;
  /** Moves a finished file from elsewhere on the same disk to `path`. */
  adopt(file: string, path: string): Promise<void>;
  /** Returns the full path of a file. Throws if `path` leads out of the folder. */
  locate(path: string): Promise<string>;
  /** Resolves when all operations so far have finished or failed. */
  settle(): Promise<unknown>;
}

/** The app's documents folder. Operations run one at a time, in the order of the calls. */
export async function openDocuments(folder: string, incoming: Incoming): Promise<Documents> {
  await makeFolder(folder);
  let last: Promise<unknown> = Promise.resolve();

  function inOrder<T>(work: () => Promise<T>): Promise<T> {
    const done = last.then(work);
    last = done.catch(() => {}); // reported to the caller by `done`
    return done;
  }

  /** Checks each part of the path, since a symbolic link could lead out of the folder. */
  async function locate(path: string): Promise<string> {
    const names = path.split('/');
    if (names.some((name) => name === '' || name === '.' || name === '..' || /[\\\0]/.test(name)))
      throw new Error(`"${path}" is not a valid path in the documents folder`);
    let place = folder;
    for (const name of names) {
      place = join(place, name);
      const found = await lstat(place).catch(ignoreMissing);
      if (found?.isSymbolicLink())
        throw new Error(`"${path}" contains a symbolic link, which is not allowed in the documents folder`);
    }
    return place;
  }

  async function locateNew(path: string): Promise<string> {
    const file = await locate(path);
    await makeFolder(dirname(file));
    return file;
  }

  async function move(from: string, to: string) {
    await rename(from, to);
    await syncFolder(dirname(to));
    if (dirname(from) !== dirname(to)) await syncFolder(dirname(from));
  }

  return {
    locate,
    settle: () => last,
    exists: (path) =>
      inOrder(async () => (await lstat(await locate(path)).catch(ignoreMissing)) !== undefined),
    read: (path) => inOrder(async () => readFile(await locate(path))),
    write: (path, content) => inOrder(async () => incoming.replace(await locateNew(path), content)),
    append: (path, content) => inOrder(async () => append(await locateNew(path), content)),
    rename: (from, to) => inOrder(async () => move(await locate(from), await locateNew(to))),
    delete: (path) =>
      inOrder(async () => {
        const file = await locate(path);
        await rm(file, { force: true });
        await syncFolder(dirname(file)).catch(ignoreMissing);
      }),
    adopt: (file, path) => inOrder(async () => move(file, await locateNew(path))),
  };
}

async function append(file: string, content: Uint8Array) {
  const handle = await open(file, 'a', 0o600);
  try {
    const { size } = await handle.stat();
    try {
      await handle.writeFile(content);
      await handle.sync();
    } catch (error) {
      await handle.truncate(size); // removes a partly written entry, which would corrupt the next one
      throw error;
    }
    if (size === 0) await syncFolder(dirname(file));
  } finally {
    await handle.close();
  }
}

function ignoreMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT' && error.code !== 'ENOTDIR') throw error;
}
