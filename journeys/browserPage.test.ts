import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import type { AppUnderTest } from './appUnderTest.ts';
import { it } from './fixtures.ts';

// The app runs in a page of a browser, which stands for the screen of a phone.

describe('in a wide window', () => {
  const WINDOW = { width: 1280, height: 900 };
  const PHONE = { width: 390, height: 844 };

  /** Opens the app in a wide window, where it runs in a frame of the page. */
  const openInWideWindow = async (app: AppUnderTest) => {
    const { page, errors } = await app.openPhone({ browser: { viewport: WINDOW, screen: WINDOW } });
    const frame = page.locator('iframe');
    await frame.contentFrame().getByRole('button').first().waitFor();
    return { page, errors, frame };
  };

  it('the app has the size of a phone, in the middle', async ({ app }) => {
    const { frame, errors } = await openInWideWindow(app);

    const { x, width, height } = (await frame.boundingBox())!;

    expect({ width, height }).toEqual(PHONE);
    expect(x).toBe((WINDOW.width - PHONE.width) / 2);
    expect(errors).toEqual([]);
  });

  it('a swipe to the side doesn’t make the browser go back to the previous page', async ({ app }) => {
    const { page } = await openInWideWindow(app);
    const [outerPage, appFrame] = page.frames();

    // Browsers go back at the end of a swipe, unless this style rule of the outer page forbids it. The rule would have no
    // effect if the app's frame had it, too.
    const readSwipeRule = () => getComputedStyle(document.documentElement).overscrollBehavior;
    expect(await outerPage!.evaluate(readSwipeRule)).toBe('none');
    expect(await appFrame!.evaluate(readSwipeRule)).toBe('auto');
  });
});

it('only one page at a time can use the phone, and the user can choose which', async ({ app }) => {
  const chooseThisPage = (page: Page) => page.getByRole('button', { name: 'Use it here' });
  const phone = await app.openPhone();
  const olderPage = phone.page;
  await olderPage.getByRole('button').first().waitFor();
  expect(await chooseThisPage(olderPage).count()).toBe(0);

  const newerPage = await olderPage.context().newPage();
  await newerPage.goto(phone.url);
  await chooseThisPage(olderPage).click(); // the newer page has taken the phone over

  await chooseThisPage(newerPage).waitFor();
  await chooseThisPage(olderPage).waitFor({ state: 'detached' });
});

// An update of the app removes the files of the old version. `route.abort` makes all of them fail to load.
it('screens still open after an update, because their code was loaded ahead', async ({ phone }) => {
  const loadedFiles = () =>
    phone.page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('TimersScreen'));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('MusicNote'));

  await phone.page.route('**/assets/**', (route) => route.abort());
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');

  await phone.button('Create timer').waitFor();
});

it('the page has the background of the chosen skin before the app’s code has loaded', async ({ app }) => {
  const WINTER_BLUE = 'rgb(15, 34, 101)';
  const phone = await app.openPhone({ isLoggedIn: true });
  const background = () =>
    phone.page.evaluate(() => getComputedStyle(document.documentElement).backgroundColor);
  await phone.openTab('Settings');
  await phone.text('Skins').click();
  await phone.text('Tovra Winter').click();
  await expect.poll(background).toBe(WINTER_BLUE);

  await phone.page.route('**/assets/**', (route) => route.abort()); // the app's code can't load any more
  await phone.page.reload();

  expect(await background()).toBe(WINTER_BLUE);
});
