import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

it('leads a finger from page to page, and opens each while it still slides in', async () => {
  const { page } = await app.openPhone({ browser: { hasTouch: true } });
  await page.getByRole('button', { name: 'Next' }).waitFor();
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  const swipe = async () => {
    await touch('touchStart', { x: 320, y: 300 });
    for (let x = 300; x >= 60; x -= 20) await touch('touchMove', { x, y: 300 });
    await touch('touchEnd');
  };
  /** Pixels that a page has still to slide, once a button is there. */
  const wayOf = (title: string, button: string) =>
    page.getByRole('heading', { name: title }).evaluate(async (heading, button) => {
      while (!document.querySelector(`[aria-label="${button}"]`)) await new Promise(requestAnimationFrame);
      const { left, right } = heading.getBoundingClientRect();
      return Math.round(Math.abs(left + right - innerWidth) / 2);
    }, button);
  for (const title of ['Switch on', 'Connect']) {
    await swipe();
    await expect.poll(() => wayOf(title, 'Next')).toBe(0);
  }
  const way = wayOf('Enjoy', 'Sign up');
  await swipe();
  expect(await way).toBeGreaterThan(0);
});
