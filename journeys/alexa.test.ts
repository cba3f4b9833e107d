import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import { logIn } from './logIn.ts';
import type { OpenPhone } from './testedApp.ts';

/*
 * Users can link their account with Alexa from both sides:
 * - In this app, "Link to Alexa" opens a consent page of Alexa, which leads back to the app.
 * - In the Alexa app, a link opens this app with a request. Once the user has confirmed or refused it, the app opens the
 *   page that the request names for the answer.
 */

describe('linking from this app', () => {
  it('succeeds with the user’s consent, even after a refusal', async ({ home, phone }) => {
    await openAlexaScreen(phone);
    await answerConsentPage(phone, 'Not now');
    await phone.press('Link to Alexa');
    await phone.press('Cancel'); // the app asks before it opens the page

    await answerConsentPage(phone, 'Allow');

    await phone.expectText('Tovra was successfully connected to Alexa.');
    await expect
      .poll(() => home.cloud.storedAccount.settings.configuration)
      .toMatchObject({ isAlexaLinked: true });
  });

  it('can be undone, even with a double click', async ({ home, openPhone }) => {
    home.cloud.data.change(() => {
      home.cloud.storedAccount.alexa = { isLinked: true };
      home.cloud.storedAccount.settings.configuration.isAlexaLinked = true;
    });
    const phone = await openPhone();
    await openAlexaScreen(phone);

    await phone.press('Unlink Alexa');
    await phone.button('Confirm').dblclick(); // the second click reaches the question while it fades out

    await phone.expectText('Tovra was successfully unlinked from Alexa.');
  });
});

// The user answers such a request with "Confirm" or "Cancel". Both open a page of Alexa, which gets the answer.
describe('a request from the Alexa app', () => {
  it('waits for the login if it comes during the intro, and leads to the tabs afterwards', async ({
    home,
    openNewPhone,
  }) => {
    const phone = await openNewPhone();
    await phone.button('Next').waitFor();

    await sendLinkRequest(phone, home);
    await logIn(phone, home.cloud.demoAccount);
    await phone.expectText('Tap Confirm to link your account with Alexa.');

    const alexa = await openOtherPage(phone, () => phone.press('Cancel'));
    await alexa.close();
    await phone.press('back');
    await phone.tab('Settings').waitFor();
  });

  it('is confirmed on a single page of Alexa', async ({ home, phone }) => {
    await sendLinkRequest(phone, home);

    const alexa = await openOtherPage(phone, () => phone.press('Confirm'));

    await alexa.getByText('Alexa is linked with Tovra Home').waitFor();
    expect(phone.page.context().pages()).toHaveLength(2); // the app's and Alexa's
  });

  it('is only answered to Alexa, even if a foreign page sends another request', async ({ home, phone }) => {
    await sendLinkRequest(phone, home);
    await phone.expectText('Tap Confirm to link your account with Alexa.');
    await sendLinkRequest(phone, home, { answerTo: 'https://evil.example/' });

    const refuse = () => phone.page.keyboard.press('Escape'); // like "Cancel"
    const alexa = await openOtherPage(phone, refuse);

    await alexa.getByText('error: access_denied').waitFor();
    expect(phone.page.context().pages()).toHaveLength(2); // the app's and Alexa's
    expect(home.cloud.journal.list('GET /alexa/code')).toEqual([]);
  });
});

// Google Assistant has a similar screen.
it('the app notices when an assistant is installed while its screen is open', async ({ phone }) => {
  await phone.tab('Settings').click();
  await phone.press('Add Tovra to Google Assistant');
  await phone.button('Download Google Assistant').waitFor();

  await phone.runCommand('install', 'com.google.android.apps.googleassistant');
  await returnToApp(phone);

  await phone.expectText(/^Open the settings of your Google Assistant App/);
});

async function openAlexaScreen(phone: OpenPhone) {
  await phone.tab('Settings').click();
  await phone.press('Add Tovra to Alexa');
}

/** Does something that opens another page, and returns that page. */
async function openOtherPage({ page }: OpenPhone, act: () => Promise<unknown>): Promise<Page> {
  const [other] = await Promise.all([page.context().waitForEvent('page'), act()]);
  return other;
}

async function answerConsentPage(phone: OpenPhone, answer: 'Allow' | 'Not now') {
  await phone.press('Link to Alexa');
  const consentPage = await openOtherPage(phone, () => phone.press('Confirm'));
  await consentPage.getByText(answer).click();
  await consentPage.getByText('Continue in the app.').waitFor();
  await consentPage.close();
}

/**
 * Follows the link "Link Tovra Home" in the Alexa app. If `answerTo` is given, the request asks for an answer to that page
 * instead of Alexa's.
 */
async function sendLinkRequest(
  { page, url }: OpenPhone,
  { cloud }: Home,
  { answerTo }: { answerTo?: string } = {},
) {
  const alexa = await page.context().newPage();
  await alexa.goto(`${cloud.url}/alexa/app?phone=${url}`);
  // The link leads to the phone, and contains the request: …/open?link=pmr://link/alexa?redirect_uri=…
  const link = new URL((await alexa.getByText('Link Tovra Home').getAttribute('href'))!);
  const request = new URL(link.searchParams.get('link')!);
  if (answerTo) request.searchParams.set('redirect_uri', answerTo);
  link.searchParams.set('link', String(request));
  await alexa.goto(String(link));
  await alexa.close();
}

/** Browsers report this when the user returns to a page, here from installing another app. */
const returnToApp = ({ page }: OpenPhone) =>
  page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
