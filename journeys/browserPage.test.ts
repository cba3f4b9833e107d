import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import type { AppUnderTest } from './testedApp.ts';

// The app runs in a page of a browser, which stands for the screen of a phone.

describe('in a wide window', () => {
  const WINDOW = { width: 1280, height: 900 };

  /** Opens the app in a wide window. There, it runs in a frame of the page. */
  async function openInWideWindow(app: AppUnderTest) {
    const { page, errors } = await app.openPhone({ browser: { viewport: WINDOW, screen: WINDOW } });
    const frame = page.locator('iframe');
    await frame.contentFrame().getByRole('button').first().waitFor(); // the app is drawn
    return { page, errors, frame };
  }

  it('the app has the size of a phone, in the middle', async ({ app }) => {
    const { frame, errors } = await openInWideWindow(app);

    expect(await frame.boundingBox()).toMatchObject({ x: 445, width: 390, height: 844 }); // 445 + 390 + 445 = 1280
    expect(errors).toEqual([]);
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
  const phone = await app.openPhone({ isLoggedIn: true });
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
