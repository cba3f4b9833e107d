import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

it('shows the tabs after a reload, whatever was open', async () => {
  const { page, errors } = await app.openPhone();
  await logIn(page, app.home.cloud.demoAccount);
  const settings = page.getByRole('tab', { name: 'Settings' });
  await settings.click();
  await page.getByText('About Tovra').click();
  await settings.waitFor({ state: 'hidden' });
  await page.reload();
  await settings.waitFor();
  expect(errors).toEqual([]);
});

it('has the background of the chosen skin before the app’s code has loaded', async () => {
  const { page } = await app.openPhone();
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByText('Skin').click();
  await page.getByText('Tovra Winter').click();
  const background = () => page.evaluate(() => getComputedStyle(document.documentElement).backgroundColor);
  await expect.poll(background).toBe('rgb(15, 34, 101)');
  await page.route('**/assets/**', (route) => route.abort());
  await page.reload();
  expect(await background()).toBe('rgb(15, 34, 101)');
});
