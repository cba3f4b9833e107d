import { readFile } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { HttpError, type Route } from '../server/httpRouter.ts';
import type { Cloud } from './cloud.ts';
import { fillAddress } from './fillAddress.ts';

const types: Readonly<Record<string, string>> = {
  '.json': 'application/json',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.mp3': 'audio/mpeg',
};

/** Serves a folder next to this file, at a path of the same name. */
const folderRoute = (name: string): Route<Cloud> => ({
  method: 'GET',
  path: `/${name}/*`,
  async handle({ params }, cloud) {
    const folder = fileURLToPath(new URL(`./${name}`, import.meta.url)) + sep;
    const path = normalize(join(folder, params.rest ?? ''));
    const type = types[extname(path)];
    if (!path.startsWith(folder) || !type) throw new HttpError(404, 'No such file');
    const content = await readFile(path).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') throw new HttpError(404, 'No such file');
      throw error;
    });
    if (type !== types['.json']) return { content, type };
    return { content: fillAddress(content.toString(), cloud.url), type };
  },
});

/** Stands in for the asset host and the translation server, which are separate from a real cloud. */
export const fileRoutes: readonly Route<Cloud>[] = [folderRoute('assets'), folderRoute('translations')];
