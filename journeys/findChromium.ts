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

/**
 * Returns the path of the browser for pages that nobody looks at. If Debian's package `chromium-headless-shell` is
 * installed, this is a Chromium without an interface of its own. It opens a page with half the work, because the complete
 * browser also loads the popup of its address bar for each window.
 */
export function findHeadlessChromium(): string | null {
  const browser = findChromium();
  const shell = `${browser}-headless-shell`;
  return browser && isExecutable(shell) ? shell : browser;
}

/**
 * Keeps the browser from optimising a page's code. Pages of tests are only open for seconds, in which this would take
 * more time than it saves.
 */
export const WITHOUT_OPTIMISATION = '--js-flags=--no-opt --no-maglev';

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
