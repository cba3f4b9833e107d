import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import type { AppUnderTest } from './testedApp.ts';

// The app runs in a page of a browser, which stands for the screen of a phone. The page can stay open while newer pages are
// opened, and while the app is updated.

describe('in a wide window', () => {
  const WINDOW = { width: 1280, height: 900 };

  /** Opens the app in a wide window. There, it runs in a frame of the page. */
  async function openInWideWindow(app: AppUnderTest) {
    const { page } = await app.openPhone({ browser: { viewport: WINDOW, screen: WINDOW } });
    const frame = page.locator('iframe');
    await frame.contentFrame().getByRole('button').first().waitFor(); // the app is drawn
    return { page, frame };
  }

  it('the app has the size of a phone, in the middle', async ({ app }) => {
    const { frame } = await openInWideWindow(app);

    expect(await frame.boundingBox()).toMatchObject({ x: 445, width: 390, height: 844 }); // 445 + 390 + 445 = 1280
  });

  // The style rule "none" stops the browser, but only on the outer page. In the app's frame, it would cancel that.
  it('a swipe to the side doesn’t make the browser go back', async ({ app }) => {
    const { page } = await openInWideWindow(app);
    const [outerPage, appFrame] = page.frames();
    const readSwipeRule = () => getComputedStyle(document.documentElement).overscrollBehavior;

    expect(await outerPage!.evaluate(readSwipeRule)).toBe('none');
    expect(await appFrame!.evaluate(readSwipeRule)).toBe('auto');
  });
});

it('the page has the background of the chosen skin before the app has loaded', async ({ app }) => {
  const phone = await app.openPhone({ isLoggedIn: true, mayLogErrors: true }); // about files that can't be loaded
  const WINTER_BLUE = 'rgb(15, 34, 101)';
  const background = () =>
    phone.page.evaluate(() => getComputedStyle(document.documentElement).backgroundColor);
  await phone.openTab('Settings');
  await phone.text('Skins').click();
  await phone.text('Tovra Winter').click();
  await expect.poll(background).toBe(WINTER_BLUE);

  await phone.page.route('**/assets/**', (route) => route.abort()); // the app can't load
  await phone.page.reload();

  expect(await background()).toBe(WINTER_BLUE);
});

describe('only one page at a time can control the devices', () => {
  /** The button that a page shows while another page is in use. */
  const takeOverButton = (page: Page) => page.getByRole('button', { name: 'Use it here' });

  async function openTwoPages(app: AppUnderTest) {
    const { page: olderPage, url } = await app.openPhone();
    await olderPage.getByRole('button').first().waitFor(); // the app is drawn
    expect(await takeOverButton(olderPage).count()).toBe(0);
    const newerPage = await olderPage.context().newPage();
    await newerPage.goto(url);
    return { olderPage, newerPage };
  }

  it('a newer page takes over from the older one', async ({ app }) => {
    const { olderPage } = await openTwoPages(app);

    await takeOverButton(olderPage).waitFor();
  });

  it('the user can go on in the older page', async ({ app }) => {
    const { olderPage, newerPage } = await openTwoPages(app);

    await takeOverButton(olderPage).click();

    await takeOverButton(newerPage).waitFor();
    await takeOverButton(olderPage).waitFor({ state: 'detached' });
  });
});

// An update removes the files of the old version, so a page loads the code and pictures of all screens ahead.
it('an older page can still open other screens after an update', async ({ phone: { page, ...phone } }) => {
  const loadedFiles = () =>
    page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('TimersScreen'));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('MusicNote')); // a picture

  await page.route('**/assets/**', (route) => route.abort()); // the files are gone
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');

  await phone.button('Create timer').waitFor();
});
