import type { Locator, Page } from 'playwright-core';

/** Taps the buttons one after the other, a frame apart, however busy the machine is. */
export async function tapInTurn(page: Page, buttons: Locator[]): Promise<void> {
  const elements = await Promise.all(buttons.map((button) => button.elementHandle()));
  await page.evaluate(async (all) => {
    for (const element of all) {
      (element as HTMLElement).click();
      await new Promise(requestAnimationFrame);
    }
  }, elements);
}
