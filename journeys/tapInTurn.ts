import type { OpenPhone } from './testedApp.ts';

/** Taps the buttons with these names one after the other, a frame apart, however busy the machine is. */
export async function tapInTurn({ page, button }: OpenPhone, names: string[]): Promise<void> {
  const elements = await Promise.all(names.map((name) => button(name).elementHandle()));
  await page.evaluate(async (all) => {
    for (const element of all) {
      (element as HTMLElement).click();
      await new Promise(requestAnimationFrame);
    }
  }, elements);
}
