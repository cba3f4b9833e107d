import type { Page } from 'playwright-core';
import type { Home } from '../../simulated-home/home.ts';
import type { Bench, Row } from './bench.ts';
import { checkLists } from './checkLists.ts';
import { countFrames } from './countFrames.ts';
import { openWholeApp } from './openWholeApp.ts';

const DEVICES = 200;
const STARTS = 4;
const REPORTS = 10;
const FRAMES = 200;
/** How long it takes until all devices are connected and have reported their state. */
export const CONNECT_MS = 5000;
/** How long it takes until the app has saved the data for its next start. */
const SAVE_MS = 1500;
/** The number of tiles on the first screen. */
const SCREENFUL = 7;

declare global {
  interface Window {
    /** When all tiles of the first screen were there, in milliseconds since the page was opened. */
    shownAt?: number;
    /** When the first press on one of the switches had a visible effect, in milliseconds since the page was opened. */
    pressedAt?: number;
    /** Names of the devices whose tiles have changed. */
    changedTiles: Set<string | null>;
  }
}

/** Measures how soon the app shows 200 devices, how smoothly they scroll, and how soon a change is visible. */
export async function bigHome({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { home, page, close } = await openWholeApp(folder, { prepareHome: fill });
  try {
    await page.getByRole('switch', { name: 'Sofa lamp' }).waitFor();
    return [
      ...(await startTimes(page)),
      { name: 'frame time, scrolling', values: await scrollTimes(page), unit: 'frames', limits: [1, 1] },
      ...(await reportTimes(page, home)),
      ...(await checkLists(page)),
    ];
  } finally {
    await close();
  }
}

export async function fill(home: Home) {
  const kinds = [
    { productId: '@tovra.lighting.rgb-cw-ww.e27', hardwareRevision: '3', firmwareVersion: 'V1.1.1.310' },
    { productId: '@tovra.lighting.cw-ww.gu10', hardwareRevision: '2', firmwareVersion: 'V1.1.1.210' },
    { productId: '@tovra.cleaning.airpurifier1', hardwareRevision: '3', firmwareVersion: 'V1.0.0.88' },
  ];
  while (home.devices.length < DEVICES) {
    const number = home.devices.length;
    await home.addDevice({ name: `Device ${number}`, ...kinds[number % kinds.length]! });
  }
}

async function startTimes(page: Page): Promise<Row[]> {
  await page.addInitScript((least) => {
    let pressed: HTMLElement | undefined;
    let before: string | null = null;
    const watch = setInterval(() => {
      const switches = [...document.querySelectorAll<HTMLElement>('[role=switch]')];
      if (switches.length < least) return;
      window.shownAt ??= performance.now();
      if (!pressed) {
        pressed = switches.find(({ ariaDisabled }) => ariaDisabled !== 'true');
        before = pressed?.ariaChecked ?? null;
        // Waits until the switch is painted, because no user can press it earlier.
        if (pressed) requestAnimationFrame(() => setTimeout(() => pressed!.click()));
      } else if (pressed.ariaChecked !== before) {
        window.pressedAt = performance.now();
        clearInterval(watch);
      }
    }, 2);
  }, SCREENFUL);
  const shown: number[] = [];
  const pressed: number[] = [];
  for (let start = 0; start <= STARTS; start++) {
    await page.reload();
    await page.waitForFunction(() => window.pressedAt);
    const times = await page.evaluate(() => [window.shownAt!, window.pressedAt!] as const);
    await page.waitForTimeout(SAVE_MS);
    if (start === 0) continue; // not counted: the browser still has to compile the app
    shown.push(times[0]);
    pressed.push(times[1]);
  }
  await page.waitForTimeout(CONNECT_MS);
  return [
    { name: 'first of 200 devices shown', values: shown, limits: [350, 350] },
    { name: 'first press works', values: pressed, limits: [500, 500] },
  ];
}

export async function scrollTimes(page: Page): Promise<number[]> {
  await page.mouse.move(195, 500);
  const times = await countFrames(page, FRAMES, async () => {
    for (let step = 0; step < FRAMES / 2; step++) {
      await page.mouse.wheel(0, 60);
      await page.waitForTimeout(16);
    }
  });
  await page.mouse.wheel(0, -1_000_000);
  return times;
}

/** Measures how soon a device's change shows on its tile, and how many tiles of the list change. */
async function reportTimes(page: Page, home: Home): Promise<Row[]> {
  await page.evaluate(() => {
    new MutationObserver((changes) => {
      for (const { target } of changes) {
        let tile = target instanceof Element ? target : target.parentElement;
        if (tile?.closest('[inert]')) continue; // in a hidden tab, which shows the device's room or group
        while (tile && !tile.querySelector('[role=switch]')) tile = tile.parentElement;
        const switches = tile?.querySelectorAll('[role=switch]') ?? [];
        // Each tile has one switch. An element with several is the list itself, which is rendering more tiles.
        if (switches.length === 1) window.changedTiles.add(switches[0]!.ariaLabel);
      }
    }).observe(document.body, { subtree: true, childList: true, characterData: true, attributes: true });
  });
  const times: number[] = [];
  const changed: number[] = [];
  for (let percentage = 30; times.length < REPORTS; percentage++) {
    await page.evaluate(() => {
      window.changedTiles = new Set();
    });
    const start = performance.now();
    home.device('Sofa lamp').change({ brightness: { percentage } });
    await page.getByRole('slider', { name: 'Sofa lamp' }).getByText(`${percentage}%`).waitFor();
    times.push(performance.now() - start);
    await page.waitForTimeout(300); // until the knob has stopped
    changed.push(await page.evaluate(() => window.changedTiles.size));
  }
  return [
    { name: 'report to tile', values: times, limits: [50, 100] },
    { name: 'tiles changed per report', values: changed, unit: '', limits: [1, 1] },
  ];
}
