import type { Page } from 'playwright-core';
import type { Bench, Row } from './bench.ts';
import { countFrames } from './countFrames.ts';
import { openWholeApp } from './openWholeApp.ts';
import { pressTime } from './pressTime.ts';

const TRIES = 6;
const FRAMES = 200;

/** Measures how soon a lamp's controls open, and how smoothly the thumb of its colour wheel follows a finger. */
export async function lampControls({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { page, close } = await openWholeApp(folder, {
    prepareHome: (home) => home.device('Sofa lamp').change({ status: 'on', mode: 'rgb' }),
  });
  try {
    await page.getByRole('tab', { name: 'Devices' }).click();
    await page.locator('[role=switch][aria-label="Sofa lamp"][aria-checked=true]').waitFor();

    const controls: number[] = [];
    const effects: number[] = [];
    while (controls.length < TRIES) {
      controls.push(
        await pressTime(page, '[role=button][aria-label="Sofa lamp"]', '[role=slider][aria-label=Color]'),
      );
      await page.waitForTimeout(500); // until the screen has slid in
      effects.push(await pressTime(page, '[role=tab][aria-label=Effects]', '[aria-label=Daylight]'));
      await page.getByRole('button', { name: 'back' }).click();
      await page.waitForTimeout(500);
    }
    await page.getByRole('button', { name: 'Sofa lamp', exact: true }).click();
    await page.waitForTimeout(500);
    return [
      { name: "a lamp's controls", values: controls, limits: [100, 200] },
      { name: "a lamp's effects", values: effects, limits: [100, 200] },
      { name: 'frame time, colour wheel', values: await dragWheel(page), unit: 'frames', limits: [1, 1] },
    ];
  } finally {
    await close();
  }
}

async function dragWheel(page: Page): Promise<number[]> {
  const { x, y, width } = (await page.getByRole('slider', { name: 'Color' }).boundingBox())!;
  const radius = width / 2;
  const moveTo = (angle: number) =>
    page.mouse.move(x + radius + radius * 0.7 * Math.cos(angle), y + radius + radius * 0.7 * Math.sin(angle));
  await moveTo(0);
  await page.mouse.down();
  await page.waitForTimeout(300); // until the thumb has grown
  const times = await countFrames(page, FRAMES, async () => {
    for (let step = 0; step < FRAMES; step++) {
      await moveTo(step / 10);
      await page.waitForTimeout(8);
    }
  });
  await page.mouse.up();
  return times;
}
