import type { Page } from 'playwright-core';
import type { Row } from './bench.ts';

const TRIES = 5;
/** The number of rows on the first screen. */
const SCREENFUL = 5;

/** Measures how soon the form for a new group lists the devices of a full home, and how soon a tick appears. */
export async function checkLists(page: Page): Promise<Row[]> {
  const opened: number[] = [];
  const ticked: number[] = [];
  for (let attempt = 0; attempt < TRIES; attempt++) {
    await page.getByRole('button', { name: 'Add', exact: true }).first().click();
    const opening = page.evaluate(async (least) => {
      const pressedAt = await new Promise<number>((resolve) =>
        addEventListener('pointerdown', () => resolve(performance.now()), { capture: true, once: true }),
      );
      while (document.querySelectorAll('[role=checkbox]').length < least)
        await new Promise(requestAnimationFrame);
      return performance.now() - pressedAt;
    }, SCREENFUL);
    await page.getByText('Create device group').click();
    opened.push(await opening);

    await page.waitForTimeout(500); // until the form has slid in
    ticked.push(
      await page
        .getByRole('checkbox')
        .first()
        .evaluate(async (row: HTMLElement) => {
          row.click();
          let frames = 0;
          for (; row.ariaChecked !== 'true' && frames < 60; frames++)
            await new Promise(requestAnimationFrame);
          return frames;
        }),
    );
    await page.getByRole('button', { name: 'close' }).click();
    await page.getByRole('checkbox').first().waitFor({ state: 'detached' });
  }
  return [
    { name: 'checklist of 200 shown', values: opened, limits: [100, 200] },
    { name: 'checkbox press to tick', values: ticked, unit: 'frames', limits: [1, 1] },
  ];
}
