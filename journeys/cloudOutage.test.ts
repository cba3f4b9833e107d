import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

describe('the intro', () => {
  it('offers no login while the cloud can’t be reached', async ({ app, home }) => {
    await home.cloud.unplug();
    const phone = await app.openPhone();
    await openLastIntroPage(phone.page);

    await phone.expectText('Our services cannot be reached at the moment.');
    expect(await phone.button('Log in').count()).toBe(0);
    expect(await phone.button('Sign up').isDisabled()).toBe(true);
  });

  it('offers a login once the cloud answers, whatever the phone reports', async ({ app, home }) => {
    await home.cloud.unplug();
    const phone = await app.openPhone();
    await openLastIntroPage(phone.page);
    phone.setNetwork({ isInternetReachable: false });
    await phone.expectText('No internet connection');
    expect(await phone.button('Log in').count()).toBe(0);
    expect(await phone.button('Sign up').isDisabled()).toBe(true);

    await home.cloud.plugIn();

    await phone.button('Log in').waitFor();
    expect(await phone.button('Sign up').isDisabled()).toBe(false);
  });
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
  failAllButFirstRequest(home, 'GET /settings'); // the first one is part of the login
  await logIn(phone.page, home.cloud.demoAccount);
  await phone.page.getByRole('status').getByText('Your home cannot be reached at the moment.').waitFor();
  expect(await phone.button('Add new device').count()).toBe(0); // it would look like an empty home

  home.cloud.faults.clear();

  await phone.expectText('Sofa lamp');
});

function failAllButFirstRequest({ cloud }: Home, what: string) {
  cloud.faults.add({ what, times: 1, delay: 0 }); // applies to the first request, which succeeds without a delay
  cloud.faults.add({ what, status: 503 });
}
