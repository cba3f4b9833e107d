import { expect, test } from 'vitest';
import {
  type AppOptions,
  type AppUnderTest,
  launchBrowser,
  type OpenPhone,
  type OpenPhoneOptions,
  startAppUnderTest,
} from './appUnderTest.ts';

/**
 * A test with a simulated home of its own, and with phones on which the demo user is logged in. A phone is only started
 * if the test names it: `it('…', async ({ home, phone }) => …)`. A file can change the options with `it.override`.
 *
 * To save time, the tests of a file share a browser, in which each phone has a context of its own, and the phones reduce
 * motion. Tests for which animations matter switch them on again with `reducesMotion` or `reducedMotion`.
 *
 * After each test, the phones' pages must not have logged any errors.
 */
export const it = test
  .extend('browserArguments', { scope: 'file' }, [] as string[])
  .extend('browser', { scope: 'file' }, async ({ browserArguments }, { onCleanup }) => {
    const browser = await launchBrowser(browserArguments);
    onCleanup(() => browser.close());
    return browser;
  })
  .extend('appOptions', {} as AppOptions)
  .extend('phoneOptions', {} as OpenPhoneOptions)
  .extend('app', async ({ browser, appOptions }, { onCleanup }) => {
    const app = await startAppUnderTest({ browser, reducesMotion: true, ...appOptions });
    onCleanup(() => app.close());
    return app;
  })
  .extend('home', ({ app }) => app.home)
  .extend('phone', async ({ app, phoneOptions }, { onCleanup }) => {
    const phone = await openLoggedInPhone(app, phoneOptions);
    onCleanup(() => closeWithoutErrors(app, phone));
    return phone;
  })
  .extend('otherPhone', async ({ app, phoneOptions }, { onCleanup }) => {
    const phone = await openLoggedInPhone(app, phoneOptions);
    onCleanup(() => closeWithoutErrors(app, phone));
    return phone;
  });

/** Closes everything before it checks the errors, because Vitest skips all further clean-ups if one of them fails. */
async function closeWithoutErrors(app: AppUnderTest, { errors }: OpenPhone): Promise<void> {
  await app.close();
  expect(errors).toEqual([]);
}

/** Opens the app on another phone, on which the demo user is already logged in. Waits until it shows the home. */
export async function openLoggedInPhone(app: AppUnderTest, options?: OpenPhoneOptions): Promise<OpenPhone> {
  const phone = await app.openPhone({ ...options, isLoggedIn: true });
  await phone.button('Kitchen lamp').waitFor();
  return phone;
}
