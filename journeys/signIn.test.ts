import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import { logIn } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

async function openProfile(phone: OpenPhone, email: string) {
  await phone.tab('Settings').click();
  await phone.text(email).click();
}

async function logOut(phone: OpenPhone, email: string) {
  await openProfile(phone, email);
  await phone.press('Log out');
  await phone.press('Yes');
  await phone.expectText('Welcome home'); // the intro
}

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
    await keyboard.down('Enter'); // opens an alert, with the focus on "No"
    await keyboard.down('Enter'); // the held key repeats, which presses "No"
    await keyboard.up('Enter');

    expect(await phone.alert().count()).toBe(0);
    expect(home.cloud.data.value.accounts).toHaveLength(1);
  });
});

describe('a user who logs in', () => {
  it('gets a single alert for a wrong password, and only has to correct that', async ({
    home,
    openNewPhone,
  }) => {
    const phone = await openNewPhone();
    const { email, password } = home.cloud.demoAccount;

    await logIn(phone, { email, password: 'not the password' });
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

    await logIn(phone, home.cloud.demoAccount);
    await phone.switch('Kitchen lamp').click();

    await expect.poll(() => lamp.state.status).toBe('on');
  });
});

it('push notifications are registered at the login and stopped at the logout', async ({
  home,
  openNewPhone,
}) => {
  const { journal, demoAccount } = home.cloud;
  const withPushNotifications = { ONESIGNAL_APP_ID: 'any-id' }; // without an id, the app doesn't use them
  const phone = await openNewPhone({ phone: { settings: withPushNotifications } });
  await logIn(phone, demoAccount);
  const registration = await journal.waitFor(({ what }) => what === 'POST /auth/registerPushToken');

  await logOut(phone, demoAccount.email);

  const deletion = await journal.waitFor(({ what }) => what === 'DELETE /auth/deletePushToken');
  const { subscriptionId } = registration.body as { subscriptionId: string };
  expect(deletion.body).toMatchObject({ subscriptionId });
  expect(deletion.headers?.authorization).toBe(registration.headers?.authorization);
});
