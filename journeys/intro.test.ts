import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

it('pages can be swiped, and each can be used while it still slides in', async () => {
  const { page } = await app.openPhone({ browser: { hasTouch: true } });
  // Once the pages have been measured, they are placed next to each other, and can be swiped.
  const nextPage = page.getByRole('heading', { name: 'Switch on', includeHidden: true });
  await nextPage.waitFor({ state: 'attached' });
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  const swipe = async () => {
    await touch('touchStart', { x: 320, y: 300 });
    for (let x = 300; x >= 60; x -= 20) await touch('touchMove', { x, y: 300 });
    await touch('touchEnd');
  };
  /** Returns how many pixels a page still has to slide. */
  const getDistance = (title: string) =>
    page.getByRole('heading', { name: title }).evaluate((heading) => {
      const { left, right } = heading.getBoundingClientRect();
      return Math.round(Math.abs(left + right - innerWidth) / 2);
    });
  for (const title of ['Switch on', 'Connect']) {
    await swipe();
    await expect.poll(() => getDistance(title)).toBe(0);
  }
  // A page's position depends on the clock. While the time is fixed, the page can't reach its place, however long the
  // button takes to appear.
  const now = Date.now();
  await page.clock.setFixedTime(now);
  await swipe();
  await page.clock.setFixedTime(now + 50);
  await page.getByRole('button', { name: 'Sign up' }).waitFor();
  expect(await getDistance('Enjoy')).toBeGreaterThan(0);
});
