import type { Page } from 'playwright-core';

/** A headless browser renders 60 frames per second. */
const FRAME_MS = 1000 / 60;

/** Returns for how many frames each picture stays on the screen during an action. This is 1 if no frame is dropped. */
export async function countFrames(page: Page, count: number, act: () => Promise<void>): Promise<number[]> {
  const measuring = page.evaluate(async (count) => {
    const frames = [await new Promise(requestAnimationFrame)];
    while (frames.length <= count) frames.push(await new Promise(requestAnimationFrame));
    return frames.slice(1).map((frame, index) => frame - frames[index]!);
  }, count);
  await act();
  return (await measuring).map((time) => Math.round(time / FRAME_MS));
}
