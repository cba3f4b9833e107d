import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { installApp } from './actOnPhone.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';
import { enterAccount } from './logIn.ts';

const FOREIGN_PAGE = 'https://evil.example/';

it('the account is linked with Alexa by a consent on another page, even after it was refused', async ({
  home,
  phone,
}) => {
  await openAlexa(phone);
  await answerConsent(phone, 'Not now');

  await phone.press('Link to Alexa');
  await phone.press('Cancel');
  await answerConsent(phone, 'Allow');

  await phone.expectText('Tovra was successfully connected to Alexa.');
  await expect
    .poll(() => home.cloud.storedAccount.settings.configuration)
    .toMatchObject({ isAlexaLinked: true });
});

describe('an account that is linked with Alexa', () => {
  it('is still shown as linked if the cloud finds no link or fails', async ({ home, phone }) => {
    const { faults } = home.cloud;
    await linkAccount(phone);

    faults.add({ what: 'GET /alexa/status', status: 404 });
    await reopenAlexa(phone, home);
    await phone.press('OK');
    await phone.expectText('Tovra is linked to Alexa');

    faults.clear();
    faults.add({ what: 'GET /alexa/status', status: 500 });
    await reopenAlexa(phone, home);
    await phone.expectText('Tovra is linked to Alexa');
  });

  it('can be unlinked, even with a double click', async ({ phone }) => {
    await linkAccount(phone);
    await phone.goBack();
    await phone.press('Add Tovra to Alexa');

    // The second click reaches the question while it fades out.
    await phone.page.emulateMedia({ reducedMotion: 'no-preference' });
    await phone.press('Unlink Alexa');
    await phone.button('Confirm').dblclick();

    await phone.expectText('Tovra was successfully unlinked from Alexa.');
  });
});

describe('a request from the Alexa app', () => {
  it('is shown after the login if it came during the intro, and leads back to the tabs', async ({
    app,
    home,
  }) => {
    const phone = await app.openPhone();
    await phone.button('Next').waitFor();

    await requestLink(phone, home);
    await enterAccount(phone.page, home.cloud.demoAccount);
    await phone.expectText('Tap Confirm to link your account with Alexa.');

    const alexa = await openOtherPage(phone, () => phone.press('Cancel'));
    await alexa.close();
    await phone.goBack();
    await phone.tab('Settings').waitFor();
  });

  it('is confirmed on a single page of Alexa', async ({ home, phone }) => {
    await requestLink(phone, home);

    const alexa = await openOtherPage(phone, () => phone.press('Confirm'));

    await alexa.getByText('Alexa is linked with Tovra Home').waitFor();
    expect(phone.page.context().pages()).toHaveLength(2); // the app's and Alexa's
  });

  it('is only answered to Alexa, even if a foreign page sends another request', async ({ home, phone }) => {
    await requestLink(phone, home);
    await phone.expectText('Tap Confirm to link your account with Alexa.');
    await requestLink(phone, home, { answerTo: FOREIGN_PAGE });

    const alexa = await openOtherPage(phone, () => phone.page.keyboard.press('Escape'));

    await alexa.getByText('error: access_denied').waitFor();
    expect(home.cloud.journal.list('GET /alexa/code')).toEqual([]);
  });

  it('is not answered if it came from a foreign page', async ({ home, phone }) => {
    await requestLink(phone, home, { answerTo: FOREIGN_PAGE });
    await phone.press('Link to Alexa'); // the app offers its own link instead

    await phone.press('Cancel');
    await phone.page.waitForTimeout(500); // an answer would have opened a page by now

    expect(phone.page.context().pages()).toHaveLength(1);
  });
});

it('an assistant that is installed while its screen is open is noticed', async ({ phone }) => {
  await openAssistants(phone);
  await phone.press('Add Tovra to Google Assistant');
  await phone.button('Download Google Assistant').waitFor();

  await installApp(phone, 'com.google.android.apps.googleassistant');
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));

  await phone.expectText(/^Open the settings of your Google Assistant App/);
});

const openAssistants = (phone: OpenPhone) => phone.openTab('Settings');

async function openAlexa(phone: OpenPhone) {
  await openAssistants(phone);
  await phone.press('Add Tovra to Alexa');
}

/** Closes and opens the screen again, which asks the cloud whether the account is linked. */
async function reopenAlexa(phone: OpenPhone, { cloud }: Home) {
  await phone.goBack();
  cloud.journal.clear();
  await phone.press('Add Tovra to Alexa');
  await cloud.journal.waitFor(({ what }) => what === 'GET /alexa/status');
}

/** Does something that opens another page, and returns that page. */
async function openOtherPage({ page }: OpenPhone, act: () => Promise<unknown>): Promise<Page> {
  const [other] = await Promise.all([page.context().waitForEvent('page'), act()]);
  return other;
}

async function answerConsent(phone: OpenPhone, answer: 'Allow' | 'Not now') {
  await phone.press('Link to Alexa');
  const consent = await openOtherPage(phone, () => phone.press('Confirm'));
  await consent.getByText(answer).click();
  await consent.getByText('Continue in the app.').waitFor();
  await consent.close();
}

async function linkAccount(phone: OpenPhone) {
  await openAlexa(phone);
  await answerConsent(phone, 'Allow');
  await phone.expectText('Tovra was successfully connected to Alexa.');
}

/** Opens Alexa's own page, which asks the app for authorisation. `answerTo` replaces the page that gets the answer. */
async function requestLink(
  { page, url }: OpenPhone,
  { cloud }: Home,
  { answerTo }: { answerTo?: string } = {},
) {
  const alexa = await page.context().newPage();
  await alexa.goto(`${cloud.url}/alexa/app?phone=${url}`);
  const address = new URL((await alexa.getByText('Link Tovra Home').getAttribute('href'))!);
  const request = new URL(address.searchParams.get('link')!);
  if (answerTo) request.searchParams.set('redirect_uri', answerTo);
  address.searchParams.set('link', String(request));
  await alexa.goto(String(address));
  await alexa.close();
}
