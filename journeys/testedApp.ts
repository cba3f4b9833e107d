import { readdirSync } from 'node:fs';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseEnv } from 'node:util';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { type Phone, type PhoneOptions, startPhone } from '../phone/startPhone.ts';
import type { Home } from '../simulated-home/home.ts';
import { startHome } from '../simulated-home/startHome.ts';
import { testSubnet } from '../simulated-home/testing/testSubnet.ts';
import { type Controls, createControls } from './controls.ts';
import { findChromium, findHeadlessChromium, WITHOUT_OPTIMISATION } from './findChromium.ts';
import { storeLogin } from './storeLogin.ts';

export interface OpenPhone extends Controls, Pick<Phone, 'url' | 'setNetwork'> {
  page: Page;
  /** Whether the phone has stored something under this key, for the next start of the app. */
  hasStored(key: string): boolean;
  /** Runs a command of `npm run phone`, such as "install" with the name of an app. */
  runCommand(name: string, input: unknown): Promise<void>;
}

export interface AppOptions {
  /** The browser for all phones. It stays open afterwards. By default, the app gets a complete browser of its own. */
  browser?: Browser;
  /** The time zone that the home's devices use. By default, that of this machine. */
  timezone?: string;
  /** The browser's settings for the pages of all phones. */
  page?: BrowserContextOptions;
}

interface OpenPhoneOptions {
  phone?: Partial<PhoneOptions>;
  /** The browser's settings for the page, such as its language. */
  page?: BrowserContextOptions;
}

interface AppUnderTest {
  home: Home;
  /**
   * The errors that the pages of all phones have logged or thrown. Failed connections to the cloud are left out: they are
   * expected while the cloud is down, and the browser itself logs them.
   */
  errors: string[];
  /** Starts a phone on which the demo user is logged in, and waits until the app shows the home. */
  openPhone(options?: OpenPhoneOptions): Promise<OpenPhone>;
  /** Starts a phone on which nobody is logged in. There, the app shows its intro. */
  openNewPhone(options?: OpenPhoneOptions): Promise<OpenPhone>;
  close(): Promise<void>;
}

export interface BrowserOptions {
  /**
   * Whether to start the complete browser. Pages can only record sound there, but it needs more time to open them. By
   * default, a browser without an interface is used if there is one.
   */
  isComplete?: boolean;
  args?: string[];
}

export const launchBrowser = ({ isComplete, args = [] }: BrowserOptions = {}): Promise<Browser> =>
  chromium.launch({
    executablePath: (isComplete ? findChromium() : findHeadlessChromium()) ?? undefined,
    args: [...args, WITHOUT_OPTIMISATION],
  });

/** Starts a home on separate loopback addresses, and a browser for the built app. `close()` stops everything. */
export async function startAppUnderTest({
  browser: sharedBrowser,
  timezone,
  page: pageOptions,
}: AppOptions = {}): Promise<AppUnderTest> {
  const folder = await mkdtemp(join(tmpdir(), 'journey-'));
  const subnet = testSubnet();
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
    const browser = sharedBrowser ?? (await launchBrowser({ isComplete: true }));
    if (!sharedBrowser) closing.push(() => browser.close());

    let phones = 0;
    const errors: string[] = [];

    const open = async (isLoggedIn: boolean, options: OpenPhoneOptions = {}): Promise<OpenPhone> => {
      const number = ++phones;
      const phoneFolder = join(folder, `phone-${number}`);
      if (isLoggedIn) await storeLogin(phoneFolder, home.cloud);
      const phone = await startPhone({
        address: `${subnet}.${210 + number}`,
        folder: phoneFolder,
        appFolder: 'dist',
        home: home.controlUrl,
        trusted: home.cloud.certificate,
        locationPermission: 'granted',
        ...options.phone,
        settings: { ...settings, ...options.phone?.settings },
      });
      closing.push(() => phone.close());
      const context = await browser.newContext({
        viewport: { width: 390, height: 844 },
        locale: 'en-GB',
        ...pageOptions,
        ...options.page,
      });
      closing.push(() => context.close());
      const page = await context.newPage();
      const isOutage = (text: string) => text.startsWith(`WebSocket connection to 'ws://${cloudAddress}`);
      page.on('pageerror', (error) => errors.push(`phone ${number}: ${error}`));
      page.on('console', (message) => {
        if (message.type() === 'error' && !isOutage(message.text()))
          errors.push(`phone ${number}: ${message.text()} (${message.location().url})`);
      });
      const { url, token, setNetwork } = phone;
      const answer = await page.goto(url);
      if (!answer?.ok()) throw new Error(await answer?.text()); // for example, if the app has not been built
      return {
        ...createControls(page),
        page,
        url,
        setNetwork,
        hasStored: (key) => readdirSync(join(phoneFolder, 'storage')).some((file) => file.includes(key)),
        async runCommand(name, input) {
          const answer = await fetch(new URL(`/phone/${name}`, url), {
            method: 'POST',
            headers: { Authorization: `Bearer ${token}` },
            body: JSON.stringify(input),
          });
          if (!answer.ok) throw new Error(`The phone refused "${name}": ${await answer.text()}`);
        },
      };
    };

    return {
      home,
      errors,
      async openPhone(options) {
        const phone = await open(true, options);
        await phone.button('Kitchen lamp').waitFor();
        return phone;
      },
      openNewPhone: (options) => open(false, options),
      close,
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
