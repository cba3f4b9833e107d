import { request } from 'node:http';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';

let home: SimulatedHome;
beforeAll(async () => {
  home = await startSimulatedHome();
});
afterAll(() => home.close());

// The configuration that apps download contains the addresses of news pictures, skins and nature sounds.
it.each(['de', 'en'])('the cloud serves every file in the %s configuration', async (language) => {
  const config = await (await fetch(`${home.cloud.url}/assets/config.${language}.json`)).text();
  const PICTURES_AND_SOUNDS = /http:[^"]+\.(png|jpg|mp3)/g;
  const addresses = new Set(config.match(PICTURES_AND_SOUNDS));

  expect(addresses.size).toBeGreaterThan(50); // with fewer, the search has missed some
  for (const address of addresses) {
    expect(address).toContain(`${home.cloud.url}/assets/`);
    const answer = await fetch(address);
    expect(answer.status, address).toBe(200);
    await answer.arrayBuffer();
  }
});

it('the cloud serves no files from outside its folders', async () => {
  expect(await requestUnchanged('/assets/..%2F..%2F..%2Fpackage.json')).toBe(404);
});

/** Requests exactly this path, while `fetch` would normalise it. Resolves to the status. */
const requestUnchanged = (path: string) =>
  new Promise((resolve, reject) => {
    request(home.cloud.url + path, (answer) => resolve(answer.resume().statusCode))
      .on('error', reject)
      .end();
  });
