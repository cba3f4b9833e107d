import { join } from 'node:path';
import { type CDPSession, chromium, type Page } from 'playwright-core';
import { findChromium } from '../../journeys/findChromium.ts';
import type { Bench, Row } from './bench.ts';
import { openWholeApp } from './openWholeApp.ts';

/**
 * Two kinds of cheap phone, which are `rate` times slower than a computer. A screen has to start to slide in within
 * `slide` milliseconds, and the first tile has to be shown within `tile` milliseconds after a start.
 */
const phones = [
  { rate: 4, slide: 80, tile: 850 },
  { rate: 6, slide: 110, tile: 1250 },
];
const TRIES = 4;
/** The number of starts after which the browser has cached the compiled code. */
const WARM_UP_STARTS = 2;
/** How long to wait until the app is idle, or a screen has stopped sliding. */
const IDLE_MS = 500;

/** Measures how soon a cheap phone shows the home after a start, and how soon a lamp's screen starts to slide in. */
export async function slowPhone({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { page, phone, close } = await openWholeApp(folder, {
    prepareHome: (home) => home.device('Sofa lamp').change({ status: 'on', mode: 'rgb' }),
  });
  try {
    await page.getByRole('tab', { name: 'Devices' }).click();
    const rows: Row[] = [];
    for (const { rate, slide } of phones)
      rows.push({
        name: `screen slides, ${rate} x slower`,
        values: await fastestHalf(() => slowedDown(page, rate, () => slideTime(page))),
        limits: [slide, slide],
      });
    await page.close(); // a phone serves only one page at a time
    const profile = join(folder, 'browser');
    for (let start = 0; start < WARM_UP_STARTS; start++) await firstTileTime(profile, phone.url, 1);
    for (const { rate, tile } of phones)
      rows.push({
        name: `first tile, ${rate} x slower`,
        values: await fastestHalf(() => firstTileTime(profile, phone.url, rate)),
        limits: [tile, tile],
      });
    return rows;
  } finally {
    await close();
  }
}

/**
 * Returns the faster half of the tries. Some tries are slow because the browser is still compiling, or the machine is
 * busy. If the app is slow, all of them are.
 */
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
  await page.waitForTimeout(IDLE_MS);
  await browser.send('Emulation.setCPUThrottlingRate', { rate });
  const time = await act(browser);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await browser.detach();
  return time;
}

/**
 * Measures the time from a start to the first frame with content, which shows the tiles. Restarts the browser, because
 * after a mere reload all code would already be compiled, unlike on a phone where other apps were used in the meantime.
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
    await drawn; // polling the page would slow it down
    await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    return page.evaluate(() => performance.getEntriesByName('first-contentful-paint')[0]!.startTime);
  });
  await page.getByRole('switch', { name: 'Sofa lamp' }).waitFor();
  await page.waitForTimeout(IDLE_MS);
  await browser.close();
  return time;
}

/** Measures the time from the press on a lamp to the first frame of the slide. */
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
  await page.waitForTimeout(IDLE_MS);
  await page.getByRole('button', { name: 'back' }).click();
  return time;
}
