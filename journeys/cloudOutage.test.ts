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

it('tells that the home cannot be reached after a login, and shows it as soon as it can', async () => {
  const { demoAccount, faults, journal } = app.home.cloud;
  const { page } = await app.openPhone();
  // Between the login's own look at the settings and the one that the home is drawn from.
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
])('marks a cloud that %s, says nothing else, and notices its recovery', async (_, fail, recover) => {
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

it('closes both ways in while the cloud is down, and opens them by itself', async () => {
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
