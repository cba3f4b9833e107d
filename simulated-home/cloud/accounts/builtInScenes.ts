import { readFile } from 'node:fs/promises';
import type { Effect } from '../cloudData.ts';
import { fillAddress } from '../fillAddress.ts';

const file = new URL('./scenes.json', import.meta.url);

/** Returns the scenes with which every new account starts. After that, users can change their own list. */
export const builtInScenes = async (cloudUrl: string): Promise<Effect[]> =>
  JSON.parse(fillAddress(await readFile(file, 'utf8'), cloudUrl));
