import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';

// The app runs in a page of a browser, which stands for the screen of a phone. The page can stay open while newer pages are
// opened, and while the app is updated.

describe('in a wide window', () => {
  const WINDOW = { width: 1280, height: 900 };
  const wideWindow = { page: { viewport: WINDOW, screen: WINDOW } };

  /** Waits until the app is drawn, which runs in a frame of the page. */
  const untilDrawn = (page: Page) =>
    page.locator('iframe').contentFrame().getByRole('button').first().waitFor();

  it('the app has the size of a phone, in the middle', async ({ openNewPhone }) => {
    const { page } = await openNewPhone(wideWindow);
    await untilDrawn(page);

    expect(await page.locator('iframe').boundingBox()).toMatchObject({ x: 445, width: 390, height: 844 }); // 445 + 390 + 445 = 1280
  });

  // The style rule "none" stops the browser, but only on the outer page. In the app's frame, it would cancel that.
  it('a swipe to the side doesn’t make the browser go back', async ({ openNewPhone }) => {
    const { page } = await openNewPhone(wideWindow);
    await untilDrawn(page);
    const [outerPage, appFrame] = page.frames();
    const readSwipeRule = () => getComputedStyle(document.documentElement).overscrollBehavior;

    expect(await outerPage!.evaluate(readSwipeRule)).toBe('none');
    expect(await appFrame!.evaluate(readSwipeRule)).toBe('auto');
  });
});

it('the page has the background of the chosen skin before the app has loaded', async ({ phone }) => {
  const WINTER_BLUE = 'rgb(15, 34, 101)';
  const background = () =>
    phone.page.evaluate(() => getComputedStyle(document.documentElement).backgroundColor);
  await phone.tab('Settings').click();
  await phone.text('Skins').click();
  await phone.text('Tovra Winter').click();
  await expect.poll(background).toBe(WINTER_BLUE);

  await phone.page.route('**/assets/**', () => {}); // the files of the app never arrive
  await phone.page.reload({ waitUntil: 'commit' });

  await expect.poll(background).toBe(WINTER_BLUE);
});

// Only one page at a time can control the devices.
it('a newer page takes over from the older one, until the user goes on in the older one', async ({
  phone,
}) => {
  const olderPage = phone.page;
  /** The button that a page shows while another page is in use. */
  const takeOverButton = (page: Page) => page.getByRole('button', { name: 'Use it here' });
  expect(await takeOverButton(olderPage).count()).toBe(0);

  const newerPage = await olderPage.context().newPage();
  await newerPage.goto(phone.url);
  await takeOverButton(olderPage).click();

  await takeOverButton(newerPage).waitFor();
  await takeOverButton(olderPage).waitFor({ state: 'detached' });
});

// An update removes the files of the old version, so a page loads the code and pictures of all screens ahead.
it('an older page can still open other screens after an update', async ({ phone: { page, ...phone } }) => {
  const loadedFiles = () =>
    page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('TimersScreen'));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('MusicNote')); // a picture

  await page.route('**/assets/**', (route) => route.abort()); // the files are gone
  await phone.tab('Automation Service').click();
  await phone.tab('Timer').click();

  await phone.button('Create timer').waitFor();
});
