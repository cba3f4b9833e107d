import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { Cloud } from '../simulated-home/cloud/cloud.ts';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn, openLastIntroPage } from './logIn.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

it('shows after a login that the home can’t be reached, and the home as soon as it can', async () => {
  const { demoAccount, faults, journal } = app.home.cloud;
  const { page } = await app.openPhone();
  // A login requests the settings, then the profile, then the settings again. The delay leaves time to make the second
  // request for the settings fail.
  faults.add({ what: 'GET /auth/profile', delay: 500, times: 1 });
  journal.clear();
  const isFailing = journal
    .waitFor(({ what }) => what === 'GET /settings')
    .then(() => faults.add({ what: 'GET /settings', status: 503 }));
  await logIn(page, demoAccount);
  await isFailing;
  await page.getByRole('status').getByText('Your home cannot be reached at the moment.').waitFor();
  expect(await button(page, 'Add new device').count()).toBe(0);
  faults.clear();
  await page.getByText('Sofa lamp').waitFor();
});

it.each<[string, (cloud: Cloud) => unknown, (cloud: Cloud) => unknown]>([
  [
    'answers with errors',
    ({ faults }) => faults.add({ what: '*', status: 503 }),
    ({ faults }) => faults.clear(),
  ],
  ['is off the network', (cloud) => cloud.unplug(), (cloud) => cloud.plugIn()],
])('shows only an icon while the cloud %s, and removes it afterwards', async (_, fail, recover) => {
  const { cloud } = app.home;
  const { page } = await app.openPhone();
  await logIn(page, cloud.demoAccount);
  await fail(cloud);
  await page.reload();
  const mark = page.getByRole('img', { name: 'Our services cannot be reached' });
  await mark.waitFor();
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  await recover(cloud);
  await mark.waitFor({ state: 'hidden' });
});

it('disables login and registration while the cloud is down, and enables them automatically', async () => {
  const { cloud } = app.home;
  await cloud.unplug();
  const { page, phone } = await app.openPhone();
  await openLastIntroPage(page);
  await page.getByText('Our services cannot be reached at the moment.').waitFor();
  phone.setNetwork({ isInternetReachable: false });
  await page.getByText('No internet connection').waitFor();
  expect(await button(page, 'Sign up').isDisabled()).toBe(true);
  expect(await button(page, 'Log in').count()).toBe(0);

  await cloud.plugIn();
  await button(page, 'Log in').waitFor();
  expect(await button(page, 'Sign up').isDisabled()).toBe(false);
});
