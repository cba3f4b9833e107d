import { afterAll, beforeAll, expect, it } from 'vitest';
import { isInstalled } from './installedApps';
import { phoneEvents } from './phoneLink';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeAll(async () => {
  phone = await startTestPhone({ apps: ['com.example.music'] });
});
afterAll(() => phone.close());

const control = (word: string, input: unknown) =>
  fetch(`${phone.url}phone/${word}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${phone.token}` },
    body: JSON.stringify(input),
  });

it('notices when apps are installed and removed', async () => {
  expect(await isInstalled('com.example.music')).toBe(true);
  await control('remove', 'com.example.music');
  await control('install', 'com.example.voice');
  expect([await isInstalled('com.example.music'), await isInstalled('com.example.voice')]).toEqual([
    false,
    true,
  ]);
  expect((await control('install', 7)).status).toBe(400);
});

it('passes links from outside to the open app, and refuses foreign addresses and embedded images', async () => {
  const places: string[] = [];
  phoneEvents.linkCame.listen((place) => places.push(place));
  const open = (link: string, headers?: Record<string, string>) =>
    fetch(`${phone.url}open?link=${encodeURIComponent(link)}`, { headers, redirect: 'manual' });

  expect((await open('pmr://link/alexa?code=1&state=2')).status).toBe(200);
  await expect.poll(() => places).toEqual(['/link/alexa?code=1&state=2']);
  expect((await open('https://evil.example')).status).toBe(400);
  expect((await open('pmr://link/alexa', { 'Sec-Fetch-Dest': 'image' })).status).toBe(400);
  expect(places).toHaveLength(1);
});
