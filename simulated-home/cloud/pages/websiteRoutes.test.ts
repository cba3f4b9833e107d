import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startTestHome, type TestHome } from '../../testing/startTestHome.ts';

let home: TestHome;
beforeAll(async () => {
  home = await startTestHome();
});
afterAll(() => home.close());

const load = async (path: string) => (await fetch(home.cloud.url + path)).text();

it.each<[source: string, read: () => string | Promise<string>]>([
  ['the build settings', () => readFileSync('app.env', 'utf8')],
  ['the English news', () => load('/assets/config.en.json')],
  ['the German news', () => load('/assets/config.de.json')],
  ['the English texts', () => load('/translations/en/translations.json')],
  ['the German texts', () => load('/translations/de/translations.json')],
])('every link to the website in %s leads to a page', async (_source, read) => {
  const links = (await read()).matchAll(/http:\/\/[\d.:]+(\/(?:website|shop)[^"\s<>*\\]*)/g);
  const paths = new Set([...links].map(([, path]) => path!));

  expect(paths.size).toBeGreaterThan(0);
  for (const path of paths) {
    const { status } = await fetch(home.cloud.url + path);
    expect(status, path).toBe(200);
  }
});
