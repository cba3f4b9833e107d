import { readFile } from 'node:fs/promises';
import type { Effect } from '../cloudData.ts';
import { fillAddress } from '../fillAddress.ts';

const file = new URL('./scenes.json', import.meta.url);

/** What every new account starts with; from then on the list is the user's own. */
export const builtInScenes = async (cloudUrl: string): Promise<Effect[]> =>
  JSON.parse(fillAddress(await readFile(file, 'utf8'), cloudUrl));
