import type { Page } from 'playwright-core';

export interface Point {
  x: number;
  y: number;
}

const STEPS = 12;

/** Moves a finger across the screen. The mouse can't replace it, because browsers scroll by touch differently. */
export async function swipe(page: Page, from: Point, to: Point): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });

  await touch('touchStart', from);
  for (let step = 1; step <= STEPS; step++) {
    const share = step / STEPS;
    await touch('touchMove', {
      x: from.x + (to.x - from.x) * share,
      y: from.y + (to.y - from.y) * share,
    });
    // The page sees each position. Several in one frame would be one large jump, which isn't always a swipe.
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  await touch('touchEnd');
}
