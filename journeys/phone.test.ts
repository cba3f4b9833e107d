import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

const DESK = { width: 1280, height: 900 };

it('the app has the size of a phone in a wide window', async () => {
  const { page, errors } = await app.openPhone({ browser: { viewport: DESK, screen: DESK } });
  const frame = page.locator('iframe');
  await frame.contentFrame().getByRole('button').first().waitFor();
  const { x, width, height } = (await frame.boundingBox())!;
  expect({ x, width, height }).toEqual({ x: (DESK.width - width) / 2, width: 390, height: 844 });
  // Without `overscroll-behavior`, a swipe could make the browser go back, and close whatever is open.
  const rules = page
    .frames()
    .map((each) => each.evaluate(() => getComputedStyle(document.documentElement).overscrollBehavior));
  expect(await Promise.all(rules)).toEqual(['none', 'auto']);
  expect(errors).toEqual([]);
});

it('the phone belongs to the page that was opened last, until an older one takes it back', async () => {
  const { phone, page: older } = await app.openPhone();
  const takeBack = older.getByRole('button', { name: 'Use it here' });
  await older.getByRole('button').first().waitFor();
  expect(await takeBack.count()).toBe(0);

  const newer = await older.context().newPage();
  await newer.goto(phone.url);
  await takeBack.click();
  await newer.getByRole('button', { name: 'Use it here' }).waitFor();
  await takeBack.waitFor({ state: 'detached' });
});

it('opens a new screen even if its code is no longer on the phone, as after an update', async () => {
  const { page } = await app.openPhone();
  const ahead: string[] = [];
  page.on('requestfinished', (request) => {
    ahead.push(...(request.url().match(/MusicNote|TimersScreen/) ?? []));
  });
  await logIn(page, app.home.cloud.demoAccount);
  await expect.poll(() => ahead).toHaveLength(2);
  await page.route('**/assets/**', (request) => request.abort());
  await page.getByRole('tab', { name: 'Automation Service' }).click();
  await page.getByRole('tab', { name: 'Timer' }).click();
  await page.getByRole('button', { name: 'Create timer' }).waitFor();
});

it('reaches neither devices nor cloud without a network, and both again once it has one', async () => {
  const { phone, page } = await app.openPhone();
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Devices' }).click();
  // A lamp that connects to phones, and one that accepts requests.
  const lamps = ['Kitchen lamp', 'Sofa lamp'].map(app.home.device);
  const switches = lamps.map(({ name }) => page.getByRole('switch', { name }));
  const areEnabled = () => Promise.all(switches.map((each) => each.isEnabled()));
  const statuses = () => lamps.map(({ state }) => state.status);
  const { origin } = new URL(phone.url);
  const countChannels = async () =>
    (await app.home.cloud.io.fetchSockets()).filter(({ handshake }) => handshake.headers.origin === origin)
      .length;
  await expect.poll(areEnabled).toEqual([true, true]);

  phone.setNetwork({ type: 'none' });
  // Forces the clicks, because the app may have disabled the switches by now.
  for (const each of switches) await each.click({ force: true });
  await expect.poll(areEnabled).toEqual([false, false]);
  expect(statuses()).toEqual(['off', 'off']);
  await expect.poll(countChannels).toBe(0);

  phone.setNetwork({ type: 'wifi' });
  await expect.poll(areEnabled).toEqual([true, true]);
  for (const lamp of lamps) lamp.change({ status: 'off' });
  for (const each of switches) await expect.poll(() => each.getAttribute('aria-checked')).toBe('false');
  for (const each of switches) await each.click();
  await expect.poll(statuses).toEqual(['on', 'on']);
  await expect.poll(countChannels).toBe(1);
});
