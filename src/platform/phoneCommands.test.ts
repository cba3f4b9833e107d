import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { isInstalled } from './installedApps';
import { phoneEvents } from './phoneLink';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeAll(async () => {
  phone = await startTestPhone({ apps: ['com.example.music'] });
});
afterAll(() => phone.close());

/** Commands such as "npm run phone -- install com.example.voice" reach the phone as HTTP requests. */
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

/** Other apps and pages open the app with links that begin with "pmr:". */
describe('a link from outside', () => {
  let openedPlaces: string[];
  beforeEach(() => {
    openedPlaces = [];
    const stopListening = phoneEvents.linkCame.listen((place) => openedPlaces.push(place));
    onTestFinished(stopListening);
  });

  const openLink = (link: string, headers?: Record<string, string>) =>
    fetch(`${phone.url}open?link=${encodeURIComponent(link)}`, { headers, redirect: 'manual' });

  it('is passed to the open app', async () => {
    expect((await openLink('pmr://link/alexa?code=1&state=2')).status).toBe(200);

    await expect.poll(() => openedPlaces).toEqual(['/link/alexa?code=1&state=2']);
  });

  it.each([
    ['leads to another page', { link: 'https://evil.example', headers: undefined }],
    // A page could open the link unnoticed by embedding it as a picture.
    ['is requested as a picture', { link: 'pmr://link/alexa', headers: { 'Sec-Fetch-Dest': 'image' } }],
  ])('is refused if it %s', async (_, { link, headers }) => {
    expect((await openLink(link, headers)).status).toBe(400);

    await openLink('pmr://link/next');
    await expect.poll(() => openedPlaces).toEqual(['/link/next']); // only the correct link has arrived
  });
});
