import { join } from 'node:path';
import type { BrowserContextOptions, Page } from 'playwright-core';
import { build } from 'vite';
import { type OpenPhone, startAppUnderTest } from '../../journeys/testedApp.ts';
import type { Home } from '../../simulated-home/home.ts';

interface OpenApp {
  home: Home;
  phone: OpenPhone;
  page: Page;
  close(): Promise<void>;
}

interface Options {
  /** Prepares the home before the app connects to it. */
  prepareHome?(home: Home): unknown;
  browser?: BrowserContextOptions;
}

let built: Promise<string> | undefined;

/** Creates a production build of the app, and returns its folder. Later calls reuse the build. */
function buildWholeApp(folder: string): Promise<string> {
  const outDir = join(folder, 'whole-app');
  built ??= build({ logLevel: 'warn', build: { outDir, emptyOutDir: true } }).then(() => outDir);
  return built;
}

/** Opens the whole app on a phone in its own simulated home, with the demo user logged in. */
export async function openWholeApp(folder: string, { prepareHome, browser }: Options = {}): Promise<OpenApp> {
  const appFolder = await buildWholeApp(folder);
  const { home, openPhone, close } = await startAppUnderTest();
  try {
    await prepareHome?.(home);
    const phone = await openPhone({ phone: { appFolder }, page: browser });
    return { home, phone, page: phone.page, close };
  } catch (error) {
    await close();
    throw error;
  }
}
