import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import { it } from './fixtures.ts';
import type { AppUnderTest } from './testedApp.ts';

// The app runs in a page of a browser, which can stay open while newer pages are opened and the app is updated.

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
