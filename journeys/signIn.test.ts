import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

describe('a new user', () => {
  it('can sign up, and reaches the tabs by confirming the e-mail address', async ({ app, home }) => {
    const phone = await app.openPhone({ phone: { locationPermission: undefined } }); // the user hasn't been asked yet
    await signUp(phone, { firstName: 'Kim', email: 'Kim@tovra.example', password: 'long enough' });

    expect(home.cloud.journal.list('POST /auth/register')).toMatchObject([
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
    // The app must not ask for the phone's location yet, because the question would cover the congratulations.
    await phone.page.waitForTimeout(500);
    expect(await phone.alert().count()).toBe(0);

    await confirmAddress(phone, home.cloud.url);
    await phone.press('Allow'); // now the app asks for the location
    await phone.openTab('Settings');
    await phone.expectText('Kim@tovra.example');
    expect(phone.errors).toEqual([]);
  });
});

describe('the profile', () => {
  it('can be deleted', async ({ home, phone }) => {
    await openProfile(phone, home.cloud.demoAccount.email);

    await phone.press('Delete profile');
    await phone.press('Yes');

    await phone.expectText('Welcome home'); // the intro
    expect(home.cloud.data.value.accounts).toEqual([]);
  });

  it('is not deleted if the user holds Enter on "Delete profile"', async ({ home, phone }) => {
    const { keyboard } = phone.page;
    await openProfile(phone, home.cloud.demoAccount.email);

    await phone.button('Delete profile').focus();
    await keyboard.down('Enter'); // opens an alert that asks for confirmation, with the focus on "No"
    await keyboard.down('Enter'); // the key repeats, and presses "No"
    await keyboard.up('Enter');

    expect(await phone.alert().count()).toBe(0);
    expect(home.cloud.data.value.accounts).toHaveLength(1);
  });
});

describe('a user who logs in', () => {
  it('gets a single alert for a wrong password, and only has to correct that', async ({ app, home }) => {
    const phone = await app.openPhone();
    const { email, password } = home.cloud.demoAccount;
    await openLastIntroPage(phone.page);
    await phone.press('Log in');
    await phone.page.getByPlaceholder('E-mail address').fill(email);
    await phone.page.getByPlaceholder('Password').fill('not the password');

    await phone.page.keyboard.press('Enter');
    await phone.press('OK');

    expect(await phone.alert().count()).toBe(0);
    expect(await phone.page.getByPlaceholder('E-mail address').inputValue()).toBe(email);

    await phone.page.getByPlaceholder('Password').fill(password);
    await phone.page.keyboard.press('Enter');
    await phone.tab('Settings').waitFor();
  });

  it('can control lamps again after a logout', async ({ home, phone }) => {
    const lamp = home.device('Kitchen lamp');
    lamp.change({ status: 'off' });
    await logOut(phone, home.cloud.demoAccount.email);

    await logIn(phone.page, home.cloud.demoAccount);
    await phone.switch('Kitchen lamp').click();

    await expect.poll(() => lamp.state.status).toBe('on');
  });
});

it('push notifications are registered at the login and stopped at the logout', async ({ app, home }) => {
  const { journal, demoAccount } = home.cloud;
  const withPushNotifications = { ONESIGNAL_APP_ID: 'any-id' }; // without an id, the app doesn't use them
  const phone = await app.openPhone({ phone: { settings: withPushNotifications } });
  await logIn(phone.page, demoAccount);
  const registration = await journal.waitFor(({ what }) => what === 'POST /auth/registerPushToken');

  await logOut(phone, demoAccount.email);

  const deletion = await journal.waitFor(({ what }) => what === 'DELETE /auth/deletePushToken');
  const { subscriptionId } = registration.body as { subscriptionId: string };
  expect(deletion.body).toMatchObject({ subscriptionId });
  expect(deletion.headers?.authorization).toBe(registration.headers?.authorization);
});

/** Fills in the form by keyboard: Enter moves on to the next field. */
async function signUp(phone: OpenPhone, user: { firstName: string; email: string; password: string }) {
  const { page } = phone;
  await openLastIntroPage(page);
  await phone.press('Sign up');
  await page.getByPlaceholder('First name').fill(user.firstName);
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter'); // leaves the last name empty
  await page.keyboard.type(user.email);
  await page.keyboard.press('Enter');
  await page.keyboard.type(user.password);
  await page.getByRole('checkbox').click();
  await phone.press('Create account');
  await phone.expectText(/Congratulations/);
}

async function confirmAddress({ page }: OpenPhone, cloudUrl: string) {
  const mailbox = await page.context().newPage();
  await mailbox.goto(`${cloudUrl}/mailbox`);
  await mailbox.getByRole('link', { name: 'Confirm' }).first().click();
}

async function openProfile(phone: OpenPhone, email: string) {
  await phone.openTab('Settings');
  await phone.text(email).click();
}

async function logOut(phone: OpenPhone, email: string) {
  await openProfile(phone, email);
  await phone.press('Log out');
  await phone.press('Yes');
  await phone.expectText('Welcome home'); // the intro
}
