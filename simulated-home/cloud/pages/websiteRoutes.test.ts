import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

let home: SimulatedHome;
beforeAll(async () => {
  home = await startSimulatedHome();
});
afterAll(() => home.close());

it.each<[source: string, read: () => string | Promise<string>]>([
  ['the build settings', () => readFileSync('app.env', 'utf8')],
  ['the English news', () => load('/assets/config.en.json')],
  ['the German news', () => load('/assets/config.de.json')],
  ['the English texts', () => load('/translations/en/translations.json')],
  ['the German texts', () => load('/translations/de/translations.json')],
])('every link to the website in %s leads to a page', async (_source, read) => {
  const paths = findWebsitePaths(await read());

  expect(paths.size).toBeGreaterThan(0);
  for (const path of paths) {
    const { status } = await fetch(home.cloud.url + path);
    expect(status, path).toBe(200);
  }
});

const load = async (path: string) => (await fetch(home.cloud.url + path)).text();

/** Finds all links such as "http://127.0.0.1:4590/shop/filters" in a text, and returns their paths ("/shop/filters"). */
function findWebsitePaths(text: string): Set<string> {
  const links = text.matchAll(/http:\/\/[\d.:]+(?<path>\/(?:website|shop)[^"\s<>*\\]*)/g);
  return new Set([...links].map(({ groups }) => groups!.path!));
}
