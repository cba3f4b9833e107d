import { mkdtempSync, rmSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

const folder = mkdtempSync(join(tmpdir(), 'cloud-files-'));
let cloud: Cloud;

beforeAll(async () => {
  const household = { devices: [], rooms: [], deviceGroups: [] };
  cloud = await startCloud({ folder, host: '127.0.31.2', port: 0, household, log: console.error });
});
afterAll(async () => {
  await cloud.close();
  rmSync(folder, { recursive: true, force: true });
});

// The configuration that apps download contains the addresses of news pictures, skins and nature sounds.
it.each(['de', 'en'])('the cloud serves every file in the %s configuration', async (language) => {
  const config = await (await fetch(`${cloud.url}/assets/config.${language}.json`)).text();
  const PICTURES_AND_SOUNDS = /http:[^"]+\.(png|jpg|mp3)/g;
  const addresses = new Set(config.match(PICTURES_AND_SOUNDS));

  expect(addresses.size).toBeGreaterThan(50); // with fewer, the search has missed some
  for (const address of addresses) {
    expect(address).toContain(`${cloud.url}/assets/`);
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
    request(cloud.url + path, (answer) => resolve(answer.resume().statusCode))
      .on('error', reject)
      .end();
  });
