import type { Page } from 'playwright-core';
import type { Home } from '../../simulated-home/home.ts';
import type { Bench, Row } from './bench.ts';
import { openWholeApp } from './openWholeApp.ts';

const STARTS = 6;
const PRESSES = 20;

/** Measures how soon a reloaded app shows the current state of its devices, and how soon a press reaches a lamp. */
export async function firstScreen({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { home, page, phone, close } = await openWholeApp(folder);
  try {
    return [...(await startTimes(page, home, phone.url)), await pressTimes(page, home)];
  } finally {
    await close();
  }
}

async function startTimes(page: Page, home: Home, url: string): Promise<Row[]> {
  const [tabs, newer, oldest]: [number[], number[], number[]] = [[], [], []];
  for (let percentage = 30; tabs.length < STARTS; percentage++) {
    await page.goto('about:blank'); // so that the app misses the following changes
    for (const name of ['Kitchen lamp', 'Sofa lamp'])
      home.device(name).change({ status: 'on', brightness: { percentage } });
    const start = performance.now();
    const timeUntil = async (name: string) => {
      await page.getByRole('slider', { name }).getByText(`${percentage}%`).waitFor();
      return performance.now() - start;
    };
    await page.goto(url, { waitUntil: 'commit' });
    await page.getByRole('tab', { name: 'Devices' }).click();
    tabs.push(performance.now() - start);
    newer.push(await timeUntil('Sofa lamp'));
    oldest.push(await timeUntil('Kitchen lamp'));
  }
  return [
    { name: 'tabs after a reload', values: tabs, limits: [1000, 1000] },
    { name: 'newer lamp up to date', values: newer, limits: [1500, 1500] },
    { name: 'oldest lamp up to date', values: oldest, limits: [4500, 4500] },
  ];
}

async function pressTimes(page: Page, home: Home): Promise<Row> {
  const { journal } = home.device('Bedside lamp');
  const times: number[] = [];
  while (times.length < PRESSES) {
    journal.clear();
    const pressedAt = await page
      .getByRole('switch', { name: 'Bedside lamp', exact: true })
      .evaluate((button: HTMLElement) => {
        button.click();
        return Date.now();
      });
    const { at } = await journal.waitFor(({ what }) => what.includes('command'));
    times.push(at - pressedAt);
    await page.waitForTimeout(300); // until the lamp has reported the change
  }
  return { name: 'press to lamp', values: times, limits: [50, 50] };
}
