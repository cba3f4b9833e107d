import type { Page } from 'playwright-core';

/** Returns how many milliseconds pass from a press until its result is painted. */
export const pressTime = (page: Page, pressed: string, awaited: string): Promise<number> =>
  page.evaluate(
    async ([pressed, awaited]) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(pressed!)!.click();
      while (!document.querySelector(awaited!)) {
        if (performance.now() - start > 10_000)
          throw new Error(`No ${awaited} appeared within 10 seconds of pressing ${pressed}`);
        await new Promise(requestAnimationFrame);
      }
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [pressed, awaited],
  );
