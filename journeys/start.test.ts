import { expect } from 'vitest';
import { it, openLoggedInPhone } from './fixtures.ts';

it('the app shows the tabs after a reload, whatever was open', async ({ phone }) => {
  await phone.openTab('Settings');
  await phone.text('About Tovra').click();
  await phone.tab('Settings').waitFor({ state: 'hidden' });

  await phone.page.reload();

  await phone.tab('Settings').waitFor();
});

it('the page has the background of the chosen skin before the app’s code has loaded', async ({ app }) => {
  const WINTER_BLUE = 'rgb(15, 34, 101)';
  const phone = await openLoggedInPhone(app);
  const background = () =>
    phone.page.evaluate(() => getComputedStyle(document.documentElement).backgroundColor);
  await phone.openTab('Settings');
  await phone.text('Skins').click();
  await phone.text('Tovra Winter').click();
  await expect.poll(background).toBe(WINTER_BLUE);

  await phone.page.route('**/assets/**', (route) => route.abort());
  await phone.page.reload();

  expect(await background()).toBe(WINTER_BLUE);
});
