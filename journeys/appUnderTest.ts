import { randomInt } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseEnv } from 'node:util';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { type Phone, type PhoneOptions, startPhone } from '../phone/startPhone.ts';
import type { Home } from '../simulated-home/home.ts';
import { startHome } from '../simulated-home/startHome.ts';
import { findChromium } from './findChromium.ts';

export interface OpenPhone {
  phone: Phone;
  page: Page;
  /** The errors that the page has logged or thrown. */
  errors: string[];
  /** Whether the phone has stored something under this key, for the next start of the app. */
  hasStored(key: string): boolean;
}

export interface AppUnderTest {
  home: Home;
  /** Starts another phone in the home, with a folder and address of its own, and opens the app on it. */
  openPhone(options?: { phone?: Partial<PhoneOptions>; browser?: BrowserContextOptions }): Promise<OpenPhone>;
  close(): Promise<void>;
}

const phoneFolders = new WeakMap<Page, string>();

/**
 * Waits until the login is stored, which happens some time after the tabs appear. Leaving the page earlier would lose
 * the login.
 */
export async function untilLoginIsStored(page: Page): Promise<void> {
  const folder = phoneFolders.get(page);
  if (!folder) return;
  const fileOf = (place: string, key: string) =>
    readdirSync(join(folder, place)).find((name) => name.includes(key));
  const isStored = () => {
    const state = fileOf('storage', 'persist_tovra');
    const user = state && readFileSync(join(folder, 'storage', state), 'utf8');
    return fileOf('secrets', 'account-token') && user?.includes('"isConfirmedEmail":true');
  };
  while (!isStored()) await page.waitForTimeout(50);
}

/** Starts a home on separate loopback addresses, and a browser for the built app. `close()` stops everything. */
export async function startAppUnderTest({
  browserArguments = [],
  timezone,
}: {
  browserArguments?: string[];
  /** The time zone that the home's devices use. By default, that of this machine. */
  timezone?: string;
} = {}): Promise<AppUnderTest> {
  const folder = await mkdtemp(join(tmpdir(), 'journey-'));
  const subnet = `127.${randomInt(201, 250)}.${randomInt(250)}`;
  const cloudAddress = `${subnet}.200:3000`;
  const settings = await settingsFor(cloudAddress);

  // Retries, because a phone may still be writing a file.
  const removeFolder = () => rm(folder, { recursive: true, force: true, maxRetries: 5 });
  const closing: (() => Promise<unknown>)[] = [removeFolder];
  const close = async () => {
    for (const end of closing.splice(0).reverse()) await end();
  };
  try {
    const home = await startHome({
      folder: join(folder, 'home'),
      cloudAddress,
      controlAddress: `${subnet}.200:3099`,
      deviceSubnet: subnet,
      timezone,
      ticksOnlyWhenAdvanced: true,
    });
    closing.push(() => home.close());
    const browser: Browser = await chromium.launch({
      executablePath: findChromium() ?? undefined,
      args: browserArguments,
    });
    closing.push(() => browser.close());

    let phones = 0;
    return {
      home,
      close,
      async openPhone(options = {}) {
        const number = ++phones;
        const phoneFolder = options.phone?.folder ?? join(folder, `phone-${number}`);
        const phone = await startPhone({
          address: `${subnet}.${210 + number}`,
          appFolder: 'dist',
          home: home.controlUrl,
          trusted: home.cloud.certificate,
          locationPermission: 'granted',
          ...options.phone,
          folder: phoneFolder,
          settings: { ...settings, ...options.phone?.settings },
        });
        closing.push(() => phone.close());
        const context = await browser.newContext({
          viewport: { width: 390, height: 844 },
          locale: 'en-GB',
          ...options.browser,
        });
        const page = await context.newPage();
        phoneFolders.set(page, phoneFolder);
        const errors: string[] = [];
        page.on('pageerror', (error) => errors.push(String(error)));
        page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
        await page.goto(phone.url);
        const hasStored = (key: string) =>
          readdirSync(join(phoneFolder, 'storage')).some((file) => file.includes(key));
        return { phone, page, errors, hasStored };
      },
    };
  } catch (error) {
    await close();
    throw error;
  }
}

/** Returns the settings from app.env, with `cloudAddress` as the address of the simulated cloud. */
export async function settingsFor(cloudAddress: string): Promise<Record<string, string>> {
  const built = parseEnv(await readFile('app.env', 'utf8')) as Record<string, string>;
  const builtHost = new URL(built.API_URL_PRODUCTION ?? '').host;
  const [host = ''] = cloudAddress.split(':');
  return Object.fromEntries(
    Object.entries(built).map(([key, value]) => [
      key,
      value.replaceAll(builtHost, cloudAddress).replaceAll(builtHost.split(':')[0] ?? '', host),
    ]),
  );
}
