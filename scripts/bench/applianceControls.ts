/*
 * Opens the whole app with a home and times two interactions on the same page, one after the
 * other. The purifier's part goes back to the device list when it ends, because the vacuum's part
 * starts by pressing a tile there. Both return raw times in milliseconds.
 */
import type { Page } from 'playwright-core';
import type { Home } from '../../simulated-home/home.ts';
import type { Bench, Row } from './bench.ts';
import { openWholeApp } from './openWholeApp.ts';
import { pressTime } from './pressTime.ts';

/**
 * With six tries, the median is the third fastest time, and the 95th percentile is the slowest
 * one, so a single slow try can exceed the second limit.
 */
const TRIES = 6;

/** Measures how soon the air purifier's screen opens after a press, and how soon the vacuum follows its control pad. */
export async function applianceControls({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { home, page, close } = await openWholeApp(folder);
  try {
    await page.getByRole('tab', { name: 'Devices' }).click();
    return [
      { name: "an air purifier's overview", values: await openPurifier(page), limits: [100, 200] },
      { name: 'control pad to vacuum', values: await steer(page, home), limits: [50, 100] },
    ];
  } finally {
    await close();
  }
}

async function openPurifier(page: Page): Promise<number[]> {
  const tile = page.getByRole('button', { name: 'Air purifier', exact: true });
  // The first visit isn't timed, because its "Got it" button has to be pressed before the screen
  // can be left.
  await tile.click();
  await page.getByRole('button', { name: 'Got it' }).click();
  const times: number[] = [];
  while (times.length < TRIES) {
    await page.waitForTimeout(500);
    await page.getByRole('button', { name: 'back' }).click();
    await page.waitForTimeout(500);
    times.push(
      await pressTime(page, '[role=button][aria-label="Air purifier"]', '[role=tab][aria-label=Scenes]'),
    );
  }
  await page.waitForTimeout(500);
  await page.getByRole('button', { name: 'back' }).click();
  return times;
}

async function steer(page: Page, home: Home): Promise<number[]> {
  const { journal } = home.device('Robot vacuum');
  await page.getByRole('button', { name: 'Robot vacuum', exact: true }).click();
  await page.getByRole('button', { name: 'REMOTE' }).click();
  const { x, y, width, height } = (await page.getByRole('button', { name: 'Drive forward' }).boundingBox())!;
  await page.mouse.move(x + width / 2, y + height / 2);
  const times: number[] = [];
  while (times.length < TRIES) {
    // Emptied before the clock starts, so that entries from the previous press aren't left in the
    // journal.
    journal.clear();
    const start = performance.now();
    await page.mouse.down();
    await journal.waitFor(({ body }) => 'direction' in (body as object));
    times.push(performance.now() - start);
    await page.mouse.up();
    await page.waitForTimeout(1500); // until the vacuum has stopped
  }
  return times;
}
