import { expect } from 'vitest';
import { it } from './fixtures.ts';
import { openLastIntroPage } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

const kim = { firstName: 'Kim', email: 'Kim@tovra.example', password: 'long enough' };

it('a new user can sign up, and confirm the e-mail address', async ({ home, openNewPhone }) => {
  const phone = await openNewPhone();

  await signUp(phone);
  expect(home.cloud.journal.list('POST /auth/register')).toMatchObject([
    {
      body: {
        ...kim,
        lastName: '',
        acceptedTermsOfUseVersion: '2020-08-25',
        acceptedDataPrivacyPolicyVersion: '2020-08-25',
        locale: 'en',
      },
    },
  ]);

  await confirmAddress(phone, home.cloud.url);
  await phone.tab('Settings').click();
  await phone.expectText(kim.email);
});

it('a new user is asked for the location only after confirming the address', async ({
  home,
  openNewPhone,
}) => {
  const phone = await openNewPhone({ phone: { locationPermission: undefined } }); // the user hasn't been asked yet
  await signUp(phone);
  await phone.page.waitForTimeout(500); // a question would appear in this time, and cover the congratulations
  expect(await phone.alert().count()).toBe(0);

  await confirmAddress(phone, home.cloud.url);

  await phone.press('Allow'); // the answer to the question
});

/** Signs Kim up by keyboard: Enter moves on to the next field. */
async function signUp(phone: OpenPhone) {
  const { page } = phone;
  await openLastIntroPage(phone);
  await phone.press('Sign up');
  await page.getByPlaceholder('First name').fill(kim.firstName);
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter'); // leaves the last name empty
  await page.keyboard.type(kim.email);
  await page.keyboard.press('Enter');
  await page.keyboard.type(kim.password);
  await page.getByRole('checkbox').click();
  await phone.press('Create account');
  await phone.expectText(/Congratulations/);
}

async function confirmAddress({ page }: OpenPhone, cloudUrl: string) {
  const mailbox = await page.context().newPage();
  await mailbox.goto(`${cloudUrl}/mailbox`);
  await mailbox.getByRole('link', { name: 'Confirm' }).first().click();
}
