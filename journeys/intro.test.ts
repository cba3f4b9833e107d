import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

it('leads a finger from page to page, and opens each while it still slides in', async () => {
  const { page } = await app.openPhone({ browser: { hasTouch: true } });
  // The pages lie side by side once they have been measured, and follow a finger by then.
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
  /** Pixels that a page has still to slide. */
  const wayOf = (title: string) =>
    page.getByRole('heading', { name: title }).evaluate((heading) => {
      const { left, right } = heading.getBoundingClientRect();
      return Math.round(Math.abs(left + right - innerWidth) / 2);
    });
  for (const title of ['Switch on', 'Connect']) {
    await swipe();
    await expect.poll(() => wayOf(title)).toBe(0);
  }
  // Pages slide by the clock: while it stands they don't arrive, however long the button takes to follow.
  const now = Date.now();
  await page.clock.setFixedTime(now);
  await swipe();
  await page.clock.setFixedTime(now + 50);
  await page.getByRole('button', { name: 'Sign up' }).waitFor();
  expect(await wayOf('Enjoy')).toBeGreaterThan(0);
});
