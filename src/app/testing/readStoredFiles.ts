import { readdir, readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';

/** Returns the contents of all files that a phone has stored, by their paths in its folder. */
export async function readStoredFiles(folder: string): Promise<Record<string, string>> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const paths = entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));
  const files = paths.map(async (path) => [relative(folder, path), await readFile(path, 'utf8')]);
  return Object.fromEntries(await Promise.all(files));
}
