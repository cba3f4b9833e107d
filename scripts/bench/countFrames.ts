import type { Page } from 'playwright-core';

/** Milliseconds of each frame that the page draws while something goes on. */
export async function frameTimes(page: Page, count: number, act: () => Promise<void>): Promise<number[]> {
  const measuring = page.evaluate(async (count) => {
    const frames = [await new Promise(requestAnimationFrame)];
    while (frames.length <= count) frames.push(await new Promise(requestAnimationFrame));
    return frames.slice(1).map((frame, index) => frame - frames[index]!);
  }, count);
  await act();
  return measuring;
}
