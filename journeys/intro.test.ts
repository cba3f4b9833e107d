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
  const middleOf = (title: string) =>
    page.getByRole('heading', { name: title }).evaluate((heading) => {
      const { left, right } = heading.getBoundingClientRect();
      return Math.round((left + right) / 2);
    });
  for (const title of ['Switch on', 'Connect']) {
    await swipe();
    await expect.poll(() => middleOf(title)).toBe(195);
  }
  // Where the last page is when what it offers appears.
  const place = page.evaluate(async () => {
    while (!document.querySelector('[aria-label="Sign up"]')) await new Promise(requestAnimationFrame);
    return [...document.querySelectorAll('[role=heading], h1')].at(-1)!.getBoundingClientRect().left;
  });
  await swipe();
  expect(await place).toBeGreaterThan(195);
});
