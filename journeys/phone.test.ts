import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';

const WIDE_WINDOW = { width: 1280, height: 900 };
const PHONE_SIZE = { width: 390, height: 844 };

describe('in a wide window', () => {
  it('the app has the size of a phone, in the middle', async ({ app }) => {
    const { page, errors } = await app.openPhone({ browser: { viewport: WIDE_WINDOW, screen: WIDE_WINDOW } });
    const frame = page.locator('iframe');
    await frame.contentFrame().getByRole('button').first().waitFor();

    const { x, width, height } = (await frame.boundingBox())!;

    expect({ width, height }).toEqual(PHONE_SIZE);
    expect(x).toBe((WIDE_WINDOW.width - PHONE_SIZE.width) / 2);
    expect(errors).toEqual([]);
  });

  it('a swipe doesn’t make the browser leave the page', async ({ app }) => {
    const { page } = await app.openPhone({ browser: { viewport: WIDE_WINDOW, screen: WIDE_WINDOW } });
    await page.locator('iframe').contentFrame().getByRole('button').first().waitFor();

    const [outerPage, appFrame] = page.frames();
    const readSwipeRule = () => getComputedStyle(document.documentElement).overscrollBehavior;
    expect(await outerPage!.evaluate(readSwipeRule)).toBe('none');
    // The same rule in the app would cancel that of the outer page.
    expect(await appFrame!.evaluate(readSwipeRule)).toBe('auto');
  });
});

it('the phone belongs to the page that was opened last, until an older one takes it back', async ({
  app,
}) => {
  const phone = await app.openPhone();
  const olderPage = phone.page;
  await olderPage.getByRole('button').first().waitFor();
  expect(await olderPage.getByRole('button', { name: 'Use it here' }).count()).toBe(0);

  const newerPage = await olderPage.context().newPage();
  await newerPage.goto(phone.url);
  await olderPage.getByRole('button', { name: 'Use it here' }).click();

  await newerPage.getByRole('button', { name: 'Use it here' }).waitFor();
  await olderPage.getByRole('button', { name: 'Use it here' }).waitFor({ state: 'detached' });
});

it('screens still open after an update has removed their code, because it is loaded ahead', async ({
  phone,
}) => {
  const loadedFiles = () =>
    phone.page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('TimersScreen'));
  await expect.poll(loadedFiles).toContainEqual(expect.stringContaining('MusicNote'));

  await phone.page.route('**/assets/**', (request) => request.abort());
  await phone.openTab('Automation Service');
  await phone.openTab('Timer');

  await phone.button('Create timer').waitFor();
});

it('a phone without a network reaches neither lamps nor cloud, and both again once it has one', async ({
  home,
  phone,
}) => {
  // Both ways in which lamps communicate at home: first-generation lamps connect to the phone, newer ones are called.
  const lamps = [home.device('Kitchen lamp'), home.device('Sofa lamp')];
  for (const { name } of lamps) await phone.expectSwitch(name, 'off');

  phone.setNetwork({ type: 'none' });
  // Forces the clicks, because the app may have disabled the switches by now.
  for (const { name } of lamps) await phone.switch(name).click({ force: true });
  for (const { name } of lamps) await phone.expectSwitch(name, 'disabled');
  for (const { state } of lamps) expect(state.status).toBe('off');
  await expect.poll(() => countChannels(home, phone)).toBe(0);

  phone.setNetwork({ type: 'wifi' });
  for (const lamp of lamps) {
    await phone.expectSwitch(lamp.name, 'enabled');
    lamp.change({ status: 'off' }); // the click from before may have switched it on by now
    await phone.expectSwitch(lamp.name, 'off');
    await phone.switch(lamp.name).click();
    await expect.poll(() => lamp.state.status).toBe('on');
  }
  await expect.poll(() => countChannels(home, phone)).toBe(1);
});

/** Counts the phone's live channels, through which the cloud reports changes. */
async function countChannels({ cloud }: Home, { url }: OpenPhone) {
  const channels = await cloud.io.fetchSockets();
  return channels.filter(({ handshake }) => handshake.headers.origin === new URL(url).origin).length;
}
