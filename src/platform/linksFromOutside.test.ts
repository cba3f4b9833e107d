import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished } from 'vitest';
import { phoneEvents } from './phoneLink';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// Other programs and pages open the app with links that begin with "pmr:". The phone receives them as HTTP requests.
let phone: TestPhone;
beforeAll(async () => {
  phone = await startTestPhone();
});
afterAll(() => phone.close());

const openLink = (link: string, headers?: Record<string, string>) =>
  fetch(`${phone.url}open?link=${encodeURIComponent(link)}`, { headers, redirect: 'manual' });

/** The places in the app to which links have led. */
let openedPlaces: string[];
beforeEach(() => {
  openedPlaces = [];
  const stopListening = phoneEvents.linkCame.listen((place) => openedPlaces.push(place));
  onTestFinished(stopListening);
});

it('a link from outside is passed to the open app', async () => {
  expect((await openLink('pmr://link/alexa?code=1&state=2')).status).toBe(200);

  await expect.poll(() => openedPlaces).toEqual(['/link/alexa?code=1&state=2']);
});

it.each([
  ['leads to another page', { link: 'https://evil.example', headers: undefined }],
  // A page could open the link unnoticed by embedding it as a picture.
  ['is requested as a picture', { link: 'pmr://link/alexa', headers: { 'Sec-Fetch-Dest': 'image' } }],
])('a link from outside is refused if it %s', async (_, { link, headers }) => {
  expect((await openLink(link, headers)).status).toBe(400);

  await openLink('pmr://link/next');
  await expect.poll(() => openedPlaces).toEqual(['/link/next']); // only the correct link has arrived
});
