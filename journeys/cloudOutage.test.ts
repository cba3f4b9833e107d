import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { logIn, openLastIntroPage } from './logIn.ts';

it('the intro offers a login only once the cloud answers, whatever the phone reports', async ({
  app,
  home,
}) => {
  await home.cloud.unplug();
  const phone = await app.openPhone();
  await openLastIntroPage(phone.page);
  const expectNoLogin = async () => {
    expect(await phone.button('Log in').count()).toBe(0);
    expect(await phone.button('Sign up').isDisabled()).toBe(true);
  };

  await phone.expectText('Our services cannot be reached at the moment.');
  await expectNoLogin();

  phone.setNetwork({ isInternetReachable: false });
  await phone.expectText('No internet connection');
  await expectNoLogin();

  await home.cloud.plugIn(); // the phone still reports that there is no internet
  await phone.button('Log in').waitFor();
  expect(await phone.button('Sign up').isDisabled()).toBe(false);
});

it.for([
  [
    'can’t be reached',
    { fail: ({ cloud }: Home) => cloud.unplug(), recover: ({ cloud }: Home) => cloud.plugIn() },
  ],
  [
    'answers only with errors',
    {
      fail: ({ cloud }: Home) => cloud.faults.add({ what: '*', status: 503 }),
      recover: ({ cloud }: Home) => cloud.faults.clear(),
    },
  ],
] as const)('a small icon, and no alert, shows that the cloud %s', async ([, cloud], { home, phone }) => {
  const icon = phone.page.getByRole('img', { name: 'Our services cannot be reached' });

  await cloud.fail(home);
  await phone.page.reload();
  await icon.waitFor();
  expect(await phone.alert().count()).toBe(0);

  await cloud.recover(home);
  await icon.waitFor({ state: 'hidden' });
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
