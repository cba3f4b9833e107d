import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn, openLastIntroPage } from './logIn.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

it('lets a user log in with a new password, and logs them out where the old one was used', async () => {
  const { cloud } = app.home;
  // Gives the account a dark skin, which a phone with a light theme shows only a moment after the start. This change
  // must not cause a second alert.
  cloud.data.change(({ accounts }) => {
    accounts[0]!.settings.configuration.isVanteriBlackSkinUser = true;
  });
  const [old, { page }] = [await app.openPhone(), await app.openPhone()];
  await logIn(old.page, cloud.demoAccount);

  await openLastIntroPage(page);
  await button(page, 'Log in').click();
  await button(page, 'Forgot password?').click();
  await page.getByPlaceholder('E-mail address').last().fill(cloud.demoAccount.email);
  await page.keyboard.press('Enter');
  await page.getByText(/We have sent you an e-mail/).waitFor();
  const mailbox = await page.context().newPage();
  await mailbox.goto(`${cloud.url}/mailbox`);
  await mailbox.getByRole('link', { name: 'Choose a new password' }).first().click();
  await mailbox.getByLabel('New password').fill('quite another');
  await mailbox.getByRole('button', { name: 'Save' }).click();
  await mailbox.getByText('Your new password is set').waitFor();

  await page.reload();
  await logIn(page, { email: cloud.demoAccount.email, password: 'quite another' });

  await old.page.reload(); // requests the profile from the cloud
  await old.page.getByText(/Please login again/).waitFor();
  await button(old.page, 'OK').click();
  await button(old.page, 'Sign up').waitFor();
  expect(await old.page.getByRole('alertdialog').count()).toBe(0);
});
