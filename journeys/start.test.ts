import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';
import { quickest } from './quickest.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

it('is back on its tabs within a second of a reload, wherever the user was', async () => {
  const { page, errors } = await app.openPhone();
  await logIn(page, app.home.cloud.demoAccount);
  const settings = page.getByRole('tab', { name: 'Settings' });

  const timeOfReload = async () => {
    await settings.click();
    await page.getByText('About Tovra').click();
    await settings.waitFor({ state: 'hidden' });
    await page.reload();
    await settings.waitFor();
    return page.evaluate(() => performance.now());
  };
  expect(await quickest(1000, timeOfReload)).toBeLessThan(1000);
  expect(errors).toEqual([]);
});
