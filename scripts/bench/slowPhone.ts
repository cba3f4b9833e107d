import { join } from 'node:path';
import { type CDPSession, chromium, type Page } from 'playwright-core';
import { findChromium } from '../../journeys/findChromium.ts';
import type { Bench, Row } from './bench.ts';
import { openWholeApp } from './openWholeApp.ts';

/** By how many times cheap phones are slower than a computer, and what the app may take on them. */
const phones = [
  { rate: 4, slide: 80, tile: 850 },
  { rate: 6, slide: 110, tile: 1250 },
];
const TRIES = 4;
/** After so many the browser has kept what it compiled. */
const STARTS_BEFORE = 2;
/** Until the app has nothing more to do, or a slide is over. */
const REST = 500;

/** How soon a cheap phone shows the home after a start, and begins to move when a lamp is opened. */
export async function slowPhone({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { page, phone, close } = await openWholeApp(folder, {
    furnish: (home) => home.device('Sofa lamp').change({ status: 'on', mode: 'rgb' }),
  });
  try {
    await page.getByRole('tab', { name: 'Devices' }).click();
    const rows: Row[] = [];
    for (const { rate, slide } of phones)
      rows.push({
        name: `slide begins, ${rate} x slower`,
        times: await fastestHalf(() => slowedDown(page, rate, () => slideTime(page))),
        limits: [slide, slide],
      });
    await page.close(); // the next one takes the phone
    const profile = join(folder, 'browser');
    for (let start = 0; start < STARTS_BEFORE; start++) await firstTileTime(profile, phone.url, 1);
    for (const { rate, tile } of phones)
      rows.push({
        name: `first tile, ${rate} x slower`,
        times: await fastestHalf(() => firstTileTime(profile, phone.url, rate)),
        limits: [tile, tile],
      });
    return rows;
  } finally {
    await close();
  }
}

/** What the browser still compiles, or the machine does beside, slows some of the tries; a slow app slows all. */
async function fastestHalf(measure: () => Promise<number>): Promise<number[]> {
  const times: number[] = [];
  while (times.length < TRIES) times.push(await measure());
  return times.toSorted((one, other) => one - other).slice(0, TRIES / 2);
}

async function slowedDown(
  page: Page,
  rate: number,
  act: (browser: CDPSession) => Promise<number>,
): Promise<number> {
  const browser = await page.context().newCDPSession(page);
  await page.waitForTimeout(REST);
  await browser.send('Emulation.setCPUThrottlingRate', { rate });
  const time = await act(browser);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await browser.detach();
  return time;
}

/**
 * From a start to the first frame with something in it, which are the tiles. The browser is opened anew as well,
 * as on a phone that has done something else meanwhile: a reload would find all code compiled.
 */
async function firstTileTime(profile: string, url: string, rate: number): Promise<number> {
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: findChromium() ?? undefined,
    viewport: { width: 390, height: 844 },
  });
  const page = browser.pages()[0]!;
  const time = await slowedDown(page, rate, async (session) => {
    await session.send('Page.enable');
    await session.send('Page.setLifecycleEventsEnabled', { enabled: true });
    const drawn = new Promise<void>((resolve) => {
      session.on('Page.lifecycleEvent', ({ name }) => name === 'firstContentfulPaint' && resolve());
    });
    await page.goto(url, { waitUntil: 'commit' });
    await drawn; // asking the page until then would slow it down
    await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    return page.evaluate(() => performance.getEntriesByName('first-contentful-paint')[0]!.startTime);
  });
  await page.getByRole('switch', { name: 'Sofa lamp' }).waitFor();
  await page.waitForTimeout(REST);
  await browser.close();
  return time;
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
