import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, type OpenPhone, startAppUnderTest } from './appUnderTest.ts';
import { enterAccount } from './logIn.ts';

let app: AppUnderTest;
let phone: OpenPhone;
beforeAll(async () => {
  app = await startAppUnderTest();
  phone = await app.openPhone();
  phone.page.context().setDefaultTimeout(30_000);
});
afterAll(() => app.close());

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const untilShown = (page: Page, text: string) => page.getByText(text, { exact: true }).waitFor();

/** Does something that opens another page, and returns that page. */
async function openOtherPage(act: () => Promise<unknown>): Promise<Page> {
  const [other] = await Promise.all([phone.page.context().waitForEvent('page'), act()]);
  return other;
}

async function link(answer: string): Promise<void> {
  await press(phone.page, 'Link to Alexa');
  const consent = await openOtherPage(() => press(phone.page, 'Confirm'));
  await consent.getByText(answer).click();
  await consent.getByText('It goes on in the app.').waitFor();
  await consent.close();
}

/** Opens Alexa's own page, which asks the app for authorisation. */
async function requestFromAlexa(redirect?: string): Promise<Page> {
  const alexa = await phone.page.context().newPage();
  await alexa.goto(`${app.home.cloud.url}/alexa/app?phone=${phone.phone.url}`);
  const address = await alexa.getByText('Link Tovra Home').getAttribute('href');
  const url = new URL(address!);
  const request = new URL(url.searchParams.get('link')!);
  if (redirect) request.searchParams.set('redirect_uri', redirect);
  url.searchParams.set('link', String(request));
  await alexa.goto(String(url));
  await alexa.close();
  return phone.page;
}

it('shows a request from Alexa that came during the intro once the user has logged in', async () => {
  const { page } = phone;
  await page.getByRole('button', { name: 'Next' }).waitFor();
  await requestFromAlexa();
  await enterAccount(page, app.home.cloud.demoAccount);
  await untilShown(page, 'Tap Confirm to link your account with Alexa.');
  await (await openOtherPage(() => press(page, 'Cancel'))).close();
  await press(page, 'back');
  await page.getByRole('tab').last().click();
  await press(page, 'Add Tovra to Alexa');
});

it('links the account with a consent that is given on another page, and unlinks it', async () => {
  await link('Not now');
  await press(phone.page, 'Link to Alexa');
  await press(phone.page, 'Cancel');
  await link('Allow');
  await untilShown(phone.page, 'Tovra was successfully connected to Alexa.');

  const { faults, journal } = app.home.cloud;
  for (const status of [404, 500]) {
    faults.add({ what: 'GET /alexa/status', status });
    await press(phone.page, 'back');
    journal.clear();
    await press(phone.page, 'Add Tovra to Alexa');
    await journal.waitFor(({ what }) => what === 'GET /alexa/status');
    if (status === 404) await press(phone.page, 'OK');
    await untilShown(phone.page, 'Tovra is linked to Alexa');
    faults.clear();
  }
  expect(app.home.cloud.data.value.accounts[0]!.settings.configuration).toMatchObject({
    isAlexaLinked: true,
  });

  await press(phone.page, 'Unlink Alexa');
  await phone.page.getByRole('button', { name: 'Confirm', exact: true }).dblclick();
  await untilShown(phone.page, 'Tovra was successfully unlinked from Alexa.');
});

it('answers a request from the Alexa app once, and sends the answer only to Alexa', async () => {
  const { journal } = app.home.cloud;
  const openPages = () => phone.page.context().pages().length;
  await requestFromAlexa('https://evil.example/');
  await press(phone.page, 'Link to Alexa');
  await press(phone.page, 'Cancel');
  expect(openPages()).toBe(1);

  await requestFromAlexa();
  await untilShown(phone.page, 'Tap Confirm to link your account with Alexa.');
  await requestFromAlexa('https://evil.example/');
  const refused = await openOtherPage(() => phone.page.keyboard.press('Escape'));
  await refused.getByText('error: access_denied').waitFor();
  await refused.close();
  expect(journal.list('GET /alexa/code')).toEqual([]);

  await requestFromAlexa();
  const linked = await openOtherPage(() => press(phone.page, 'Confirm'));
  await linked.getByText('Alexa is linked with Tovra Home').waitFor();
  expect(openPages()).toBe(2);
});

it('notices that an assistant was installed while its screen was open', async () => {
  const { page } = phone;
  await press(page, 'back');
  await press(page, 'Add Tovra to Google Assistant');
  await page.getByRole('button', { name: 'Download Google Assistant' }).waitFor();
  await fetch(new URL('/phone/install', phone.phone.url), {
    method: 'POST',
    headers: { Authorization: `Bearer ${phone.phone.token}` },
    body: JSON.stringify('com.google.android.apps.googleassistant'),
  });
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.getByText('Open the settings of your Google Assistant App').waitFor();
});
