import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

it('the intro offers a login only once the cloud answers, whatever the phone reports', async ({
  home,
  openNewPhone,
}) => {
  await home.cloud.unplug();
  const phone = await openNewPhone();
  await openLastIntroPage(phone);
  const expectNoLogin = async () => {
    expect(await phone.button('Log in').count()).toBe(0);
    expect(await phone.button('Sign up').isDisabled()).toBe(true);
  };
  await phone.expectText('Our services cannot be reached at the moment.');
  await expectNoLogin();
  phone.setNetwork({ isInternetReachable: false });
  await phone.expectText('No internet connection');
  await expectNoLogin();

  await home.cloud.plugIn(); // the phone still reports no internet

  await phone.button('Log in').waitFor();
  expect(await phone.button('Sign up').isDisabled()).toBe(false);
});

describe('a small icon, and no alert, shows', () => {
  const icon = ({ page }: OpenPhone) => page.getByRole('img', { name: 'Our services cannot be reached' });

  it('that the cloud can’t be reached', async ({ home, phone }) => {
    await home.cloud.unplug();
    await phone.page.reload();
    await icon(phone).waitFor();
    expect(await phone.alert().count()).toBe(0);

    await home.cloud.plugIn();
    await icon(phone).waitFor({ state: 'hidden' });
  });

  it('that the cloud answers only with errors', async ({ home, phone }) => {
    home.cloud.faults.add({ what: '*', status: 503 });
    await phone.page.reload();
    await icon(phone).waitFor();
    expect(await phone.alert().count()).toBe(0);

    home.cloud.faults.clear();
    await icon(phone).waitFor({ state: 'hidden' });
  });
});

it('after a login, the home appears as soon as the cloud can send it', async ({ home, openNewPhone }) => {
  const phone = await openNewPhone();
  const { faults } = home.cloud;
  faults.add({ what: 'GET /settings', times: 1, delay: 0 }); // no fault: the first request is part of the login
  faults.add({ what: 'GET /settings', status: 503 }); // all later ones
  await logIn(phone, home.cloud.demoAccount);
  await phone.page.getByRole('status').getByText('Your home cannot be reached at the moment.').waitFor();
  expect(await phone.button('Add new device').count()).toBe(0); // it would look like an empty home

  faults.clear();

  await phone.expectText('Sofa lamp');
});
