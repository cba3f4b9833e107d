import { join } from 'node:path';
import type { BrowserContextOptions, Page } from 'playwright-core';
import { build } from 'vite';
import { startAppUnderTest } from '../../journeys/appUnderTest.ts';
import { logIn } from '../../journeys/logIn.ts';
import type { Phone } from '../../phone/startPhone.ts';
import type { Home } from '../../simulated-home/home.ts';

interface Around {
  home: Home;
  phone: Phone;
  page: Page;
  close(): Promise<void>;
}

interface Options {
  /** What the home has beside the demo's devices when the app first meets it. */
  furnish?(home: Home): unknown;
  browser?: BrowserContextOptions;
}

let built: Promise<string> | undefined;

/** The folder with the app as users have it; it is built for the first measurement that asks. */
function buildWholeApp(folder: string): Promise<string> {
  const outDir = join(folder, 'whole-app');
  built ??= build({ logLevel: 'warn', build: { outDir, emptyOutDir: true } }).then(() => outDir);
  return built;
}

/** The whole app on a phone in a home of its own, with the demo's user logged in. */
export async function openWholeApp(folder: string, { furnish, browser }: Options = {}): Promise<Around> {
  const appFolder = await buildWholeApp(folder);
  const { home, openPhone, close } = await startAppUnderTest();
  try {
    await furnish?.(home);
    const { page, phone } = await openPhone({ phone: { appFolder }, browser });
    await logIn(page, home.cloud.demoAccount);
    return { home, phone, page, close };
  } catch (error) {
    await close();
    throw error;
  }
}
