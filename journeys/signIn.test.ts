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

it('a new user reaches the tabs by confirming the e-mail address, and can delete the profile', async () => {
  const { page, errors } = await app.openPhone({ phone: { locationPermission: undefined } });
  await openLastIntroPage(page);
  await button(page, 'Sign up').click();
  await page.getByPlaceholder('First name').fill('Kim');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Kim@tovra.example');
  await page.keyboard.press('Enter');
  await page.keyboard.type('long enough');
  await page.getByRole('checkbox').click();
  await button(page, 'Create account').click();
  await page.getByText('Congratulations').waitFor();

  const { cloud } = app.home;
  expect(cloud.journal.list('POST /auth/register')).toMatchObject([
    {
      body: {
        firstName: 'Kim',
        lastName: '',
        email: 'Kim@tovra.example',
        password: 'long enough',
        acceptedTermsOfUseVersion: '2020-08-25',
        acceptedDataPrivacyPolicyVersion: '2020-08-25',
        locale: 'en',
      },
    },
  ]);

  // Nothing covers the congratulations: the app asks for the phone's location only on the home screen.
  await page.waitForTimeout(500);
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  const mailbox = await page.context().newPage();
  await mailbox.goto(`${cloud.url}/mailbox`);
  await mailbox.getByRole('link', { name: 'Confirm' }).first().click();
  await page.getByRole('alertdialog').getByRole('button').first().click();
  await page.getByRole('tab', { name: 'Settings' }).click();

  const emails = () => cloud.data.value.accounts.map(({ email }) => email);
  expect(emails()).toContain('Kim@tovra.example');
  await page.getByText('Kim@tovra.example').click();
  // If Enter is held a little too long, it opens the confirmation and chooses "No" there.
  await button(page, 'Delete profile').focus();
  for (let i = 0; i < 2; i++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  await button(page, 'Delete profile').click();
  await button(page, 'Yes').click();
  await button(page, 'Sign up').waitFor();
  expect(emails()).not.toContain('Kim@tovra.example');
  expect(errors).toEqual([]);
});

it('shows a wrong password in a single alert, and still controls lamps after a logout and a login', async () => {
  const { page } = await app.openPhone({ phone: { settings: { ONESIGNAL_APP_ID: 'pushes' } } });
  const { journal, demoAccount } = app.home.cloud;
  await openLastIntroPage(page);
  await button(page, 'Log in').click();
  await page.getByPlaceholder('E-mail address').fill(demoAccount.email);
  await page.getByPlaceholder('Password').fill('not the password');
  await page.keyboard.press('Enter');
  await button(page, 'OK').click();
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  expect(await page.getByPlaceholder('E-mail address').inputValue()).toBe(demoAccount.email);

  await page.getByPlaceholder('Password').fill(demoAccount.password);
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Settings' }).click();
  const registered = await journal.waitFor(({ what }) => what === 'POST /auth/registerPushToken');

  await page.getByText(demoAccount.email).click();
  await button(page, 'Log out').click();
  await button(page, 'Yes').click();
  await button(page, 'Sign up').waitFor();
  const deleted = await journal.waitFor(({ what }) => what === 'DELETE /auth/deletePushToken');
  expect(deleted.headers?.authorization).toBe(registered.headers?.authorization);
  expect(deleted.body).toMatchObject({
    subscriptionId: (registered.body as { subscriptionId: string }).subscriptionId,
  });

  await logIn(page, demoAccount);
  const lamp = app.home.device('Kitchen lamp');
  const before = lamp.state.status;
  await page.getByRole('switch', { name: lamp.name }).click();
  await expect.poll(() => lamp.state.status).not.toBe(before);
});
