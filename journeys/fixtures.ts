import { expect, test } from 'vitest';
import { type AppOptions, type BrowserOptions, launchBrowser, startAppUnderTest } from './testedApp.ts';

/**
 * A test with a simulated home of its own, and with phones on which the demo user is logged in. Only what the test names
 * is started:
 * - `async ({ home, phone }) => …`
 * - `async ({ phones: [phone, otherPhone] }) => …` starts two phones at the same time.
 * - `async ({ home, openPhone }) => …` leaves the start to the test, which can change the home before.
 * - `async ({ home, openNewPhone }) => …` opens phones on which nobody is logged in. There, the app shows its intro.
 * - `async ({ unpackDevice, phone }) => …` adds devices that have to be set up.
 *
 * A file can change the options with `it.override`. To save time, its tests share a browser, in which each phone has a
 * context of its own.
 *
 * After each test, its phones must not have logged any errors.
 */
export const it = test
  .extend('browserOptions', { scope: 'file' }, {} as BrowserOptions)
  .extend('browser', { scope: 'file' }, async ({ browserOptions }, { onCleanup }) => {
    const browser = await launchBrowser(browserOptions);
    onCleanup(() => browser.close());
    return browser;
  })
  .extend('appOptions', {} as AppOptions)
  .extend('app', async ({ browser, appOptions }, { onCleanup }) => {
    const app = await startAppUnderTest({ browser, ...appOptions });
    onCleanup(async () => {
      // Closes everything before it checks the errors, because Vitest skips all further clean-ups if one of them fails.
      await app.close();
      expect(app.errors, 'errors in the console of the app').toEqual([]);
    });
    return app;
  })
  .extend('home', ({ app }) => app.home)
  .extend('unpackDevice', ({ home }) => (productId: string) => {
    const hardware = { hardwareRevision: '3', firmwareVersion: 'V1.1.1.700' };
    return home.unpack({ name: 'New device', productId, ...hardware });
  })
  .extend('openNewPhone', ({ app }) => app.openNewPhone)
  .extend('openPhone', ({ app }) => app.openPhone)
  .extend('phone', ({ openPhone }) => openPhone())
  .extend('phones', ({ openPhone }) => Promise.all([openPhone(), openPhone()]));
