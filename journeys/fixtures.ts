import { expect, test } from 'vitest';
import {
  type AppOptions,
  type BrowserOptions,
  launchBrowser,
  type OpenPhone,
  type OpenPhoneOptions,
  startAppUnderTest,
} from './testedApp.ts';

/**
 * A test with a simulated home of its own, and with phones on which the demo user is logged in. Only what the test names
 * is started:
 * - `async ({ home, phone }) => …`
 * - `async ({ phones: [phone, otherPhone] }) => …` starts two phones at the same time.
 * - `async ({ home, openPhone }) => …` leaves the start to the test, which can change the home before.
 * - `async ({ app }) => …` can also open phones on which nobody is logged in.
 *
 * A file can change the options with `it.override`. To save time, its tests share a browser, in which each phone has a
 * context of its own.
 *
 * After each test, the pages of logged-in phones must not have logged any errors.
 */
export const it = test
  .extend('browserOptions', { scope: 'file' }, {} as BrowserOptions)
  .extend('browser', { scope: 'file' }, async ({ browserOptions }, { onCleanup }) => {
    const browser = await launchBrowser(browserOptions);
    onCleanup(() => browser.close());
    return browser;
  })
  .extend('appOptions', {} as AppOptions)
  .extend('phoneOptions', {} as OpenPhoneOptions)
  .extend('app', async ({ browser, appOptions }, { onCleanup }) => {
    const app = await startAppUnderTest({ browser, ...appOptions });
    onCleanup(() => app.close());
    return app;
  })
  .extend('home', ({ app }) => app.home)
  .extend('openPhone', async ({ app, phoneOptions }, { onCleanup }) => {
    const phones: OpenPhone[] = [];
    onCleanup(async () => {
      // Closes everything before it checks the errors, because Vitest skips all further clean-ups if one of them fails.
      await app.close();
      expect(phones.flatMap(({ errors }) => errors)).toEqual([]);
    });
    /** Waits until the phone shows the home. */
    return async (options?: OpenPhoneOptions): Promise<OpenPhone> => {
      const phone = await app.openPhone({ ...phoneOptions, ...options, isLoggedIn: true });
      phones.push(phone);
      await phone.button('Kitchen lamp').waitFor();
      return phone;
    };
  })
  .extend('phone', ({ openPhone }) => openPhone())
  .extend('phones', ({ openPhone }) => Promise.all([openPhone(), openPhone()]));
