import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { isInstalled } from './installedApps';
import { phoneEvents } from './phoneLink';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeAll(async () => {
  phone = await startTestPhone({ apps: ['com.example.music'] });
});
afterAll(() => phone.close());

describe('the command line', () => {
  const sendCommand = (word: string, input: unknown) =>
    fetch(`${phone.url}phone/${word}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${phone.token}` },
      body: JSON.stringify(input),
    });

  it('removes apps', async () => {
    expect(await isInstalled('com.example.music')).toBe(true);

    await sendCommand('remove', 'com.example.music');

    expect(await isInstalled('com.example.music')).toBe(false);
  });

  it('installs apps', async () => {
    expect(await isInstalled('com.example.voice')).toBe(false);

    await sendCommand('install', 'com.example.voice');

    expect(await isInstalled('com.example.voice')).toBe(true);
  });

  it('gets an error if the name of an app is not a text', async () => {
    expect((await sendCommand('install', 7)).status).toBe(400);
  });
});

describe('a link from outside', () => {
  let openedPlaces: string[];
  beforeEach(() => {
    openedPlaces = [];
    return phoneEvents.linkCame.listen((place) => openedPlaces.push(place));
  });

  const openLink = (link: string, headers?: Record<string, string>) =>
    fetch(`${phone.url}open?link=${encodeURIComponent(link)}`, { headers, redirect: 'manual' });

  it('is passed to the open app', async () => {
    expect((await openLink('pmr://link/alexa?code=1&state=2')).status).toBe(200);

    await expect.poll(() => openedPlaces).toEqual(['/link/alexa?code=1&state=2']);
  });

  it('is refused if it leads to another page, or if a page has embedded it as an image', async () => {
    expect((await openLink('https://evil.example')).status).toBe(400);
    expect((await openLink('pmr://link/alexa', { 'Sec-Fetch-Dest': 'image' })).status).toBe(400);

    await openLink('pmr://link/alexa');
    await expect.poll(() => openedPlaces).toEqual(['/link/alexa']);
  });
});
