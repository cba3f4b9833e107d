import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import type { AppUnderTest } from './testedApp.ts';

// The app runs in a page of a browser, which stands for the screen of a phone.

describe('in a wide window', () => {
  const WINDOW = { width: 1280, height: 900 };
  const PHONE = { width: 390, height: 844 };

  /** Opens the app in a wide window, where it runs in a frame of the page. */
  const openInWideWindow = async (app: AppUnderTest) => {
    const { page, errors } = await app.openPhone({ browser: { viewport: WINDOW, screen: WINDOW } });
    const frame = page.locator('iframe');
    await frame.contentFrame().getByRole('button').first().waitFor(); // the app is drawn
    return { page, errors, frame };
  };

  it('the app has the size of a phone, in the middle', async ({ app }) => {
    const { frame, errors } = await openInWideWindow(app);

    const { x, width, height } = (await frame.boundingBox())!;

    expect({ width, height }).toEqual(PHONE);
    expect(x).toBe((WINDOW.width - PHONE.width) / 2);
    expect(errors).toEqual([]);
  });

  it('the outer page stops the browser from going back after a swipe to the side', async ({ app }) => {
    const { page } = await openInWideWindow(app);
    const [outerPage, appFrame] = page.frames();

    // The style rule "none" stops it, but only on the outer page. The same rule in the app's frame would cancel it.
    const readSwipeRule = () => getComputedStyle(document.documentElement).overscrollBehavior;
    expect(await outerPage!.evaluate(readSwipeRule)).toBe('none');
    expect(await appFrame!.evaluate(readSwipeRule)).toBe('auto');
  });
});

describe('only one page at a time can use the phone', () => {
  /** A page only has this button while another page uses the phone. */
  const takeOverButton = (page: Page) => page.getByRole('button', { name: 'Use it here' });

  /** Opens the app in a page, and then in a newer one. */
  const openTwoPages = async (app: AppUnderTest) => {
    const { page: olderPage, url } = await app.openPhone();
    await olderPage.getByRole('button').first().waitFor(); // the app is drawn
    expect(await takeOverButton(olderPage).count()).toBe(0);
    const newerPage = await olderPage.context().newPage();
    await newerPage.goto(url);
    return { olderPage, newerPage };
  };

  it('a newer page takes it from the older one', async ({ app }) => {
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

it('screens still open after an update, because their code was loaded ahead', async ({ phone }) => {
  const loadedFiles = () =>
    phone.page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('TimersScreen'));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('MusicNote')); // a picture of another screen

  await removeAppFiles(phone.page); // as an update does with the files of the old version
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

  await removeAppFiles(phone.page); // so that its code can't load
  await phone.page.reload();

  expect(await background()).toBe(WINTER_BLUE);
});

/** Makes the app's code and pictures fail to load from now on. */
const removeAppFiles = (page: Page) => page.route('**/assets/**', (route) => route.abort());
