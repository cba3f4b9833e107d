import type { Page } from 'playwright-core';

/** A browser without a screen draws 60 frames a second. */
const FRAME_MS = 1000 / 60;

/** How many frames long each picture stands that the page draws while something goes on: 1 where none is left out. */
export async function countFrames(page: Page, count: number, act: () => Promise<void>): Promise<number[]> {
  const measuring = page.evaluate(async (count) => {
    const frames = [await new Promise(requestAnimationFrame)];
    while (frames.length <= count) frames.push(await new Promise(requestAnimationFrame));
    return frames.slice(1).map((frame, index) => frame - frames[index]!);
  }, count);
  await act();
  return (await measuring).map((time) => Math.round(time / FRAME_MS));
}
