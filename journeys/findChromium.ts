import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];

/** Returns the paths of all Chromium and Chrome browsers on the PATH. */
export function findChromiums(): string[] {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.flatMap((folder) => NAMES.map((name) => join(folder, name))).filter(isExecutable);
}

/** Returns the path in the environment variable CHROMIUM. Without it, the first browser on the PATH, or null. */
export const findChromium = (): string | null => process.env.CHROMIUM || (findChromiums()[0] ?? null);

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
