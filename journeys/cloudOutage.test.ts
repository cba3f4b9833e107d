import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';

describe('while the cloud can’t be reached', () => {
  it('the intro says why and allows no login, until the cloud is back', async ({ app, home }) => {
    await home.cloud.unplug();
    const phone = await app.openPhone();
    await openLastIntroPage(phone.page);
    await phone.expectText('Our services cannot be reached at the moment.');

    phone.setNetwork({ isInternetReachable: false });
    await phone.expectText('No internet connection');
    expect(await phone.button('Sign up').isDisabled()).toBe(true);
    expect(await phone.button('Log in').count()).toBe(0);

    await home.cloud.plugIn();
    await phone.button('Log in').waitFor();
    expect(await phone.button('Sign up').isDisabled()).toBe(false);
  });

  it('the app shows only an icon, until the cloud is back', async ({ home, phone }) => {
    const icon = phone.page.getByRole('img', { name: 'Our services cannot be reached' });

    await home.cloud.unplug();
    await phone.page.reload();
    await icon.waitFor();
    expect(await phone.alert().count()).toBe(0);

    await home.cloud.plugIn();
    await icon.waitFor({ state: 'hidden' });
  });
});

it('the app shows only an icon while the cloud answers with errors', async ({ home, phone }) => {
  const icon = phone.page.getByRole('img', { name: 'Our services cannot be reached' });

  home.cloud.faults.add({ what: '*', status: 503 });
  await phone.page.reload();
  await icon.waitFor();
  expect(await phone.alert().count()).toBe(0);

  home.cloud.faults.clear();
  await icon.waitFor({ state: 'hidden' });
});

it('after a login, the home appears as soon as the cloud can send it', async ({ app, home }) => {
  const { demoAccount, faults, journal } = home.cloud;
  const phone = await app.openPhone();
  // A login requests the settings, then the profile, then the settings again. The delay leaves time to make the second
  // request for the settings fail.
  faults.add({ what: 'GET /auth/profile', delay: 500, times: 1 });
  const isFailing = journal
    .waitFor(({ what }) => what === 'GET /settings')
    .then(() => faults.add({ what: 'GET /settings', status: 503 }));
  await logIn(phone.page, demoAccount);
  await isFailing;
  await phone.page.getByRole('status').getByText('Your home cannot be reached at the moment.').waitFor();
  expect(await phone.button('Add new device').count()).toBe(0);

  faults.clear();

  await phone.expectText('Sofa lamp');
});
