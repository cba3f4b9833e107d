import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

it('the intro offers no login while the cloud can’t be reached', async ({ app, home }) => {
  await home.cloud.unplug();
  const phone = await app.openPhone();
  await openLastIntroPage(phone.page);
  await phone.expectText('Our services cannot be reached at the moment.');

  phone.setNetwork({ isInternetReachable: false });
  await phone.expectText('No internet connection');
  // The button to log in is hidden. The one to sign up stays, but can't be pressed.
  expect(await phone.button('Log in').count()).toBe(0);
  expect(await phone.button('Sign up').isDisabled()).toBe(true);

  await home.cloud.plugIn(); // this is enough, even if the phone still reports that it has no internet
  await phone.button('Log in').waitFor();
  expect(await phone.button('Sign up').isDisabled()).toBe(false);
});

describe('a small icon, and no alert, shows that the cloud', () => {
  const findIcon = ({ page }: OpenPhone) => page.getByRole('img', { name: 'Our services cannot be reached' });

  it('can’t be reached', async ({ home, phone }) => {
    await home.cloud.unplug();
    await phone.page.reload();
    await findIcon(phone).waitFor();
    expect(await phone.alert().count()).toBe(0);

    await home.cloud.plugIn();
    await findIcon(phone).waitFor({ state: 'hidden' });
  });

  it('answers only with errors', async ({ home, phone }) => {
    home.cloud.faults.add({ what: '*', status: 503 });
    await phone.page.reload();
    await findIcon(phone).waitFor();
    expect(await phone.alert().count()).toBe(0);

    home.cloud.faults.clear();
    await findIcon(phone).waitFor({ state: 'hidden' });
  });
});

it('after a login, the home appears as soon as the cloud can send it', async ({ app, home }) => {
  const phone = await app.openPhone();
  // The app requests the home's settings during the login, and again after it.
  home.cloud.faults.add({ what: 'GET /settings', times: 1, delay: 0 }); // the first request succeeds
  home.cloud.faults.add({ what: 'GET /settings', status: 503 }); // all others fail
  await logIn(phone.page, home.cloud.demoAccount);
  await phone.page.getByRole('status').getByText('Your home cannot be reached at the moment.').waitFor();
  expect(await phone.button('Add new device').count()).toBe(0); // it would look like an empty home

  home.cloud.faults.clear();

  await phone.expectText('Sofa lamp');
});
