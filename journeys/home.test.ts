import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
let page: Page;
let errors: string[];
let url: string;
const lamp = (name: string) => app.home.device(name);
const control = (name: string) => page.getByRole('switch', { name, exact: true });
const slider = (name: string) => page.getByRole('slider', { name });
/** The switch of a device that is connected and on. */
const onSwitch = (name: string) =>
  page.locator(`[role=switch][aria-label="${name}"][aria-checked=true]:not([aria-disabled=true])`);
const openTab = (name: string) => page.getByRole('tab', { name }).click();
const setLight = (name: string, percentage: number, status = 'on') =>
  lamp(name).change({ status, brightness: { percentage } });

beforeAll(async () => {
  app = await startAppUnderTest();
  const phone = await app.openPhone();
  ({ page, errors } = phone);
  url = phone.phone.url;
  await logIn(page, app.home.cloud.demoAccount);
});
afterAll(() => app.close());

it('shows the state of every device, even if it has changed while the app was closed', async () => {
  const percentage = 31;
  await page.goto('about:blank');
  setLight('Kitchen lamp', percentage);
  setLight('Sofa lamp', percentage);
  lamp('Air purifier').change({ status: 'on' });
  lamp('Robot vacuum').change({ battery: 100 });
  await page.goto(url);
  await openTab('Devices');
  await onSwitch('Air purifier').waitFor();
  await page.getByText('Good air quality').waitFor();
  await page.getByText('100 %').waitFor();
  for (const name of ['Sofa lamp', 'Kitchen lamp']) {
    await onSwitch(name).waitFor();
    await slider(name).getByText(`${percentage}%`).waitFor();
  }
});

it('shows a switched lamp within a frame, and follows changes by others', async () => {
  const bedside = lamp('Bedside lamp');
  const { status } = bedside.state;
  const frames = await control('Bedside lamp').evaluate(async (button: HTMLElement) => {
    const before = button.ariaChecked;
    button.click();
    let frames = 0;
    for (; button.ariaChecked === before && frames < 60; frames++) await new Promise(requestAnimationFrame);
    return frames;
  });
  expect(frames).toBeLessThanOrEqual(1);
  await expect.poll(() => bedside.state.status).not.toBe(status);

  bedside.change({ status: 'off', brightness: { percentage: 12 } });
  await page.locator('[role=switch][aria-label="Bedside lamp"][aria-checked=false]').waitFor();
  await expect.poll(() => slider('Bedside lamp').getAttribute('aria-valuenow')).toBe('12');
});

it('sets all lamps of a group to the same brightness', async () => {
  const lamps = { 'Kitchen lamp': 30, 'Sofa lamp': 45, 'Bedside lamp': 60 };
  for (const [name, percentage] of Object.entries(lamps)) setLight(name, percentage);
  await openTab('Groups');
  await onSwitch('Evening light').waitFor();
  const group = slider('Evening light');
  await group.getByText('45%').waitFor();

  await group.hover(); // waits until the tab has stopped moving
  const { x, y, width, height } = (await group.boundingBox())!;
  await page.mouse.down();
  for (let at = x + width * 0.7; (await group.getAttribute('aria-valuenow')) !== '70'; at++)
    await page.mouse.move(at, y + height / 2);
  await page.mouse.up();
  for (const name of Object.keys(lamps))
    await expect.poll(() => lamp(name).state.brightness).toEqual({ percentage: 70 });
  await group.getByText('70%').waitFor();
});

it('opens where the user left off', async () => {
  await page.reload();
  await page.getByRole('tab', { name: 'Groups', selected: true }).waitFor();
  await openTab('Devices');
  await control('Sofa lamp').waitFor();
});

it('opens a tab even after a long press', async () => {
  for (const name of ['Settings', 'Home', 'Groups', 'Devices']) {
    await page.getByRole('tab', { name }).click({ delay: 600 });
    await page.getByRole('tab', { name, selected: true }).waitFor();
  }
});

it('a lamp’s screen slides over the list and the tabs, and back, while both stay where they are', async () => {
  /** Runs `act` and `rest`. Returns every position of the list's lower edge and the tabs in the meantime. */
  const watch = async (act: () => Promise<void>, rest: () => Promise<void>) => {
    const watching = await page.evaluateHandle(() => {
      // The tab's name may also contain the number of updates.
      const tab = document.querySelector('[role=tab][aria-label^=Settings]')!;
      let list = document.querySelector('[aria-label="Sofa lamp"]')!;
      while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement!;
      const seen = new Set<string>();
      const look = () => {
        const { bottom, height } = list.getBoundingClientRect();
        const { left, top } = tab.getBoundingClientRect();
        if (height > 0) seen.add([bottom, left, top].map(Math.floor).join());
        frame = requestAnimationFrame(look);
      };
      let frame = requestAnimationFrame(look);
      return {
        end() {
          cancelAnimationFrame(frame);
          return [...seen];
        },
      };
    });
    await act();
    await rest();
    return watching.evaluate((watch) => watch.end());
  };
  const press = (name: string) => page.getByRole('button', { name }).click();
  const close = (name: string) =>
    watch(
      () => press(name),
      // While a page slides away, it is hidden from screen readers, but still in the document.
      () => page.locator(`[aria-label="${name}"]`).waitFor({ state: 'detached' }),
    );
  const untilCovered = () => page.getByText('Kitchen lamp').waitFor({ state: 'hidden' });
  const opening = await watch(() => press('Sofa lamp'), untilCovered);
  expect(opening).toHaveLength(1);
  expect(await close('back')).toEqual(opening);

  // A form hides the list and the tabs while it is open.
  await press('Add');
  await press('Create room');
  await untilCovered();
  expect(await close('close')).toEqual(opening);
});

it('the list still scrolls on a touch screen after a form has covered it', async () => {
  const { page } = await app.openPhone({ browser: { hasTouch: true } });
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('button', { name: 'Add' }).tap();
  await page.getByRole('button', { name: 'Create room' }).tap();
  await page.getByRole('tab', { name: 'Settings' }).waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: 'close' }).tap();
  await page.getByText('New room').waitFor({ state: 'detached' });
  await page.mouse.move(100, 300);
  const scroll = async () => {
    await page.mouse.wheel(0, 50);
    return (await page.getByText('Kitchen lamp').boundingBox())?.y;
  };
  await expect.poll(scroll).toBeLessThan(130);
});

it('shows a lamp as disconnected, and as connected again once it is back', async () => {
  await lamp('Sofa lamp').unplug();
  await page.locator('[role=switch][aria-label="Sofa lamp"][aria-disabled=true]').waitFor();
  await lamp('Sofa lamp').plugIn();
  await onSwitch('Sofa lamp').waitFor();
});

it('requests the state of devices when the list is pulled down, by mouse and by finger', async () => {
  const { journal } = lamp('Sofa lamp');
  const { x, y } = (await page.getByText('Kitchen lamp').boundingBox())!;
  const expectRequest = () => expect.poll(() => journal.list().map(({ what }) => what)).toContain('request');

  journal.clear();
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x, y + 200, { steps: 10 });
  await page.mouse.up();
  await expectRequest();

  journal.clear();
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', { x, y });
  for (let down = 10; down <= 200; down += 10) await touch('touchMove', { x, y: y + down });
  await touch('touchEnd');
  await expectRequest();
  expect(errors).toEqual([]);
});
