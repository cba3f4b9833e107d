import type { Page } from 'playwright-core';

/** Milliseconds from a press until the frame is drawn that shows what it leads to. */
export const pressTime = (page: Page, pressed: string, awaited: string): Promise<number> =>
  page.evaluate(
    async ([pressed, awaited]) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(pressed!)!.click();
      while (!document.querySelector(awaited!)) {
        if (performance.now() - start > 10_000) throw new Error(`${pressed} leads to no ${awaited}`);
        await new Promise(requestAnimationFrame);
      }
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [pressed, awaited],
  );
