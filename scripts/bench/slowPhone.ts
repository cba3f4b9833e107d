import type { Page } from 'playwright-core';
import type { Bench, Row } from './bench.ts';
import { openWholeApp } from './openWholeApp.ts';

/** By how many times cheap phones are slower than a computer, and what the app may take on them. */
const phones = [
  { rate: 4, slide: 80, tile: 750 },
  { rate: 6, slide: 110, tile: 1150 },
];
const TRIES = 10;
/** Until the app has nothing more to do, or a slide is over. */
const REST = 700;

/** How soon a cheap phone shows the home after a start, and begins to move when a lamp is opened. */
export async function slowPhone({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { page, close } = await openWholeApp(folder, {
    furnish: (home) => home.device('Sofa lamp').change({ status: 'on', mode: 'rgb' }),
  });
  try {
    await page.getByRole('tab', { name: 'Devices' }).click();
    const rows: Row[] = [];
    for (const { rate, slide, tile } of phones) {
      const measure = (act: () => Promise<number>) => fastestHalf(() => slowedDown(page, rate, act));
      rows.push(
        {
          name: `first tile, ${rate} x slower`,
          times: await measure(() => firstTileTime(page)),
          limits: [tile, tile],
        },
        {
          name: `slide begins, ${rate} x slower`,
          times: await measure(() => slideTime(page)),
          limits: [slide, slide],
        },
      );
    }
    return rows;
  } finally {
    await close();
  }
}

/** Whatever else the machine does slows some of the tries, a slow app slows all. */
async function fastestHalf(measure: () => Promise<number>): Promise<number[]> {
  const times: number[] = [];
  await measure(); // the browser may still compile
  while (times.length < TRIES) times.push(await measure());
  return times.toSorted((one, other) => one - other).slice(0, TRIES / 2);
}

async function slowedDown(page: Page, rate: number, act: () => Promise<number>): Promise<number> {
  const browser = await page.context().newCDPSession(page);
  await page.waitForTimeout(REST);
  await browser.send('Emulation.setCPUThrottlingRate', { rate });
  const time = await act();
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await browser.detach();
  return time;
}

/** From a start to the first frame with something in it, which are the tiles. */
async function firstTileTime(page: Page): Promise<number> {
  await page.reload({ waitUntil: 'commit' });
  await page.getByRole('switch', { name: 'Sofa lamp' }).waitFor();
  const paint = await page.waitForFunction(
    () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
  );
  return (await paint.jsonValue())!;
}

/** From the press on a lamp to the first frame of the slide. */
async function slideTime(page: Page): Promise<number> {
  const time = await page.evaluate(async () => {
    const lamp = document.querySelector<HTMLElement>('[role=button][aria-label="Sofa lamp"]')!;
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    lamp.click();
    await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
  await page.getByRole('slider', { name: 'Color' }).waitFor();
  await page.waitForTimeout(REST);
  await page.getByRole('button', { name: 'back' }).click();
  return time;
}
