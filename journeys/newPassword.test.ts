import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { createCaller } from '../simulated-home/testing/createCaller.ts';
import { it } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

it('a forgotten password can be replaced with a link in an e-mail', async ({ home, openNewPhone }) => {
  const { email } = home.cloud.demoAccount;
  const phone = await openNewPhone();

  await requestNewPassword(phone, email);
  await choosePasswordOnMailedPage(phone, home, 'quite another');
  await phone.page.reload();

  await logIn(phone, { email, password: 'quite another' });
  await phone.tab('Settings').click();
  await phone.expectText(email);
});

it('a new password logs out the other phones, with a single alert', async ({ home, phone }) => {
  await changePasswordOnOtherPhone(home, 'quite another');

  await phone.page.reload();
  await phone.expectText(/Please login again/);
  await phone.press('OK');

  await phone.expectText('Welcome home'); // the intro
  expect(await phone.alert().count()).toBe(0);
});

async function requestNewPassword(phone: OpenPhone, email: string) {
  await openLastIntroPage(phone);
  await phone.press('Log in');
  await phone.press('Forgot password?');
  await phone.page.getByPlaceholder('E-mail address').last().fill(email); // the first one is in the login form
  await phone.page.keyboard.press('Enter');
  await phone.expectText(/We have sent you an e-mail/);
}

/** Follows the link in the e-mail, and fills in the form there. */
async function choosePasswordOnMailedPage({ page }: OpenPhone, { cloud }: Home, password: string) {
  const mailbox = await page.context().newPage();
  await mailbox.goto(`${cloud.url}/mailbox`);
  await mailbox.getByRole('link', { name: 'Choose a new password' }).first().click();
  await mailbox.getByLabel('New password').fill(password);
  await mailbox.getByRole('button', { name: 'Save' }).click();
  await mailbox.getByText('Your new password is set').waitFor();
}

async function changePasswordOnOtherPhone({ cloud }: Home, newPassword: string) {
  const otherPhone = await createCaller(cloud).logIn(cloud.demoAccount);
  const { password: oldPassword } = cloud.demoAccount;
  const { body } = await otherPhone('POST /auth/changePassword', { oldPassword, newPassword });
  expect(body).toEqual({ success: true });
}
