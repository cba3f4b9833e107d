import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { it, openLoggedInPhone } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';

it('a forgotten password can be replaced, which logs out the phones that used the old one', async ({
  app,
  home,
}) => {
  // A phone with a light theme shows the account's dark skin only a moment after the start. This change must not cause
  // a second alert.
  home.cloud.data.change(() => {
    home.cloud.storedAccount.settings.configuration.isVanteriBlackSkinUser = true;
  });
  const oldPhone = await openLoggedInPhone(app);
  const phone = await app.openPhone();
  await chooseNewPassword(phone, home, 'quite another');

  await phone.page.reload();
  await logIn(phone.page, { email: home.cloud.demoAccount.email, password: 'quite another' });

  await oldPhone.page.reload(); // requests the profile from the cloud
  await oldPhone.expectText(/Please login again/);
  await oldPhone.press('OK');
  await oldPhone.expectText('Welcome home'); // the intro
  expect(await oldPhone.alert().count()).toBe(0);
});

/** Asks for a new password in the app, and sets it on the page that the e-mail links to. */
async function chooseNewPassword(phone: OpenPhone, { cloud }: Home, password: string) {
  const { page } = phone;
  await openLastIntroPage(page);
  await phone.press('Log in');
  await phone.press('Forgot password?');
  await page.getByPlaceholder('E-mail address').last().fill(cloud.demoAccount.email);
  await page.keyboard.press('Enter');
  await phone.expectText(/We have sent you an e-mail/);

  const mailbox = await page.context().newPage();
  await mailbox.goto(`${cloud.url}/mailbox`);
  await mailbox.getByRole('link', { name: 'Choose a new password' }).first().click();
  await mailbox.getByLabel('New password').fill(password);
  await mailbox.getByRole('button', { name: 'Save' }).click();
  await mailbox.getByText('Your new password is set').waitFor();
}
