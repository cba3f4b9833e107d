import type { BrowserContextOptions } from 'playwright-core';
import { expect, test } from 'vitest';
import {
  type AppOptions,
  type BrowserOptions,
  launchBrowser,
  type OpenPhone,
  type OpenPhoneOptions,
  startAppUnderTest,
} from './testedApp.ts';

/** For `home.unpack`: a device that has to be set up. Its own Wi-Fi is as strong as next to the phone. */
export const newDevice = { hardwareRevision: '3', firmwareVersion: 'V1.1.1.700', level: -40 };

interface CheckedPhoneOptions extends OpenPhoneOptions {
  /** Whether errors in the console of this phone are expected. */
  mayLogErrors?: boolean;
}

/**
 * A test with a simulated home of its own, and with phones on which the demo user is logged in. Only what the test names
 * is started:
 * - `async ({ home, phone }) => …`
 * - `async ({ phones: [phone, otherPhone] }) => …` starts two phones at the same time.
 * - `async ({ home, openPhone }) => …` leaves the start to the test, which can change the home before.
 * - `async ({ home, openNewPhone }) => …` opens phones on which nobody is logged in. There, the app shows its intro.
 *
 * A file can change the options with `it.override`. To save time, its tests share a browser, in which each phone has a
 * context of its own.
 *
 * After each test, its phones must not have logged any errors, except for those that are opened with `mayLogErrors`.
 */
export const it = test
  .extend('browserOptions', { scope: 'file' }, {} as BrowserOptions)
  .extend('browser', { scope: 'file' }, async ({ browserOptions }, { onCleanup }) => {
    const browser = await launchBrowser(browserOptions);
    onCleanup(() => browser.close());
    return browser;
  })
  .extend('appOptions', {} as AppOptions)
  .extend('pageOptions', {} as BrowserContextOptions)
  .extend('app', async ({ browser, appOptions, pageOptions }, { onCleanup }) => {
    const app = await startAppUnderTest({ browser, ...appOptions });
    const phones: OpenPhone[] = [];
    onCleanup(async () => {
      // Closes everything before it checks the errors, because Vitest skips all further clean-ups if one of them fails.
      await app.close();
      expect(
        phones.flatMap(({ errors }) => errors),
        'errors in the console of the app',
      ).toEqual([]);
    });
    const openPhone = async ({ mayLogErrors, page, ...options }: CheckedPhoneOptions = {}) => {
      const phone = await app.openPhone({ ...options, page: { ...pageOptions, ...page } });
      if (!mayLogErrors) phones.push(phone);
      return phone;
    };
    return { ...app, openPhone };
  })
  .extend('home', ({ app }) => app.home)
  .extend('openNewPhone', ({ app }) => app.openPhone)
  .extend('openPhone', ({ app }) => {
    /** Waits until the phone shows the home. */
    return async (options?: CheckedPhoneOptions): Promise<OpenPhone> => {
      const phone = await app.openPhone({ ...options, isLoggedIn: true });
      await phone.button('Kitchen lamp').waitFor();
      return phone;
    };
  })
  .extend('phone', ({ openPhone }) => openPhone())
  .extend('phones', ({ openPhone }) => Promise.all([openPhone(), openPhone()]));
