import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

let app: AppUnderTest;
let page: Page;
const buttonOn = (screen: Page, name: string | RegExp) =>
  screen.getByRole('button', { name, exact: true }).last();
const button = (name: string | RegExp) => buttonOn(page, name);
const device = (name: string) => app.home.device(name);

beforeAll(async () => {
  // India is five and a half hours ahead of UTC, all year. The app sends devices only the whole hours, hence "IST-5".
  app = await startAppUnderTest({ timezone: 'IST-5' });
  ({ page } = await app.openPhone({ browser: { timezoneId: 'Asia/Kolkata' } }));
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Automation Service' }).click();
});
afterAll(() => app.close());

async function addTask(devices: string[], choose?: () => Promise<void>) {
  await button('Add new task').click();
  await button(/^Devices/).click();
  for (const name of devices) await page.getByRole('checkbox', { name, exact: true }).last().click();
  await button('Select').click();
  await choose?.();
  await button('Save task').click();
}

async function setTime(row: RegExp, hour: string, minute: string) {
  await button(row).click();
  const wheels = page.getByRole('slider', { name: /^(hours|minutes)$/i });
  for (const [index, text] of [hour, minute].entries()) {
    await wheels.nth(index).getByText(text, { exact: true }).click();
    await expect.poll(() => wheels.nth(index).getAttribute('aria-valuetext')).toBe(text);
  }
  await button('Save').click();
}

it('a routine runs automatically on lamps and vacuum, and prevents a second one at the same time', async () => {
  const lamps = ['Kitchen lamp', 'Dining lamp'].map(device);
  const vacuum = device('Robot vacuum');
  await page.getByRole('tab', { name: 'Routine' }).click();
  await button('Create routine').click();
  await page.getByRole('textbox').last().fill('Morning');
  for (const day of ['Mon', 'Tues', 'Wednes', 'Thurs', 'Fri', 'Satur', 'Sun'])
    await button(`${day}day`).click();
  await setTime(/^Time/, '06', '30');
  await addTask(['Kitchen lamp', 'Dining lamp']);
  await addTask(['Robot vacuum'], async () => {
    await page.getByRole('switch', { name: 'Start' }).click();
    await page.getByRole('switch', { name: 'Dock' }).click();
  });
  await page.getByText('Dock: on').waitFor();
  await button('Save routine').click();
  await page.getByText('Every day 06:30').waitFor();
  // Lamps of the first generation and the vacuum use UTC, newer lamps the home's time zone.
  await expect
    .poll(() => [...lamps, vacuum].map(({ slots }) => slots.map(({ id, commands }) => `${id} ${commands}`)))
    .toEqual([
      [expect.stringMatching(/^201 C 0 1 \* \* 0,1,2,3,4,5,6;/)],
      [expect.stringMatching(/^201 C 30 6 \* \* \*;/)],
      [expect.stringMatching(/^201 C 0 1 \* \* 0,1,2,3,4,5,6;/)],
    ]);

  await button('Add').click();
  await button('Create routine').click();
  await page.getByRole('textbox').last().fill('Breakfast');
  await button('Monday').click();
  await setTime(/^Time/, '06', '30');
  await addTask(['Dining lamp']);
  await button('Save routine').click();
  await page.getByText(/^Only 1 routine task can be assigned/).waitFor();
  await button('OK').click();
  expect(await page.getByRole('textbox').last().inputValue()).toBe('Breakfast');
  await setTime(/^Time/, '06', '31');
  await button('Save routine').click();
  await page.getByText('Mo 06:31').waitFor();

  const { clock } = app.home;
  for (const lamp of lamps) lamp.change({ status: 'off', brightness: { percentage: 10 } });
  const untilDue = DAY + 60 * MINUTE - (clock.now() % DAY);
  clock.advance(untilDue - 1000);
  vacuum.change({ cleaning: 'on' });
  clock.advance(2000);
  expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: 9 });
  clock.advance(DAY);
  expect(lamps.map(({ state }) => [state.status, state.brightness])).toEqual(
    lamps.map(() => ['on', { percentage: 50 }]),
  );
});

it('a timer runs on all its lamps or on none, whichever phone starts, edits or stops it', async () => {
  const lamps = ['Sofa lamp', 'Bedside lamp'].map(device);
  const slotsOf = () => lamps.map(({ slots }) => slots.map(({ id }) => id));
  const expectSlots = (...ids: number[]) => expect.poll(slotsOf).toEqual([ids, ids]);
  // Creates the timer from the routines page. It appears on the timers page.
  await button('Add').click();
  await button('Create timer').click();
  await page.getByRole('textbox').last().fill('Eggs');
  await setTime(/^Duration/, '00', '01');
  await addTask(['Sofa lamp', 'Bedside lamp']);
  await button('Save timer').click();

  for (const lamp of lamps) lamp.change({ status: 'off' });
  const { faults } = lamps[0]!.atHome;
  faults.add({ what: 'routine', status: 500 });
  const expectRefusal = async (screen: Page) => {
    await buttonOn(screen, 'Start').click();
    await screen.getByText('Saving Timer Failed').waitFor();
    await buttonOn(screen, 'OK').click();
    await buttonOn(screen, 'Start').waitFor();
  };
  await expectRefusal(page);
  faults.clear();
  await expectSlots();
  app.home.clock.advance(2 * MINUTE);
  expect(lamps.map(({ state }) => state.status)).toEqual(['off', 'off']);

  const { page: other } = await app.openPhone();
  await other.clock.install();
  await other.reload();
  await logIn(other, app.home.cloud.demoAccount);
  await other.getByRole('tab', { name: 'Automation Service' }).click();
  await other.getByRole('tab', { name: 'Timer' }).click();

  await button('Eggs').click();
  await page.getByRole('textbox').last().fill('Soft eggs');
  await buttonOn(other, 'Start').click();
  await buttonOn(other, 'Stop').waitFor();
  await expectSlots(1);
  await button('Save timer').click();
  await buttonOn(other, 'Soft eggs').waitFor();
  await button('Stop').click();
  await expectSlots();

  await buttonOn(other, 'Start').click();
  await expectSlots(1);
  await buttonOn(other, 'Stop').waitFor();
  app.home.clock.advance(MINUTE);
  await other.clock.fastForward(MINUTE);
  await buttonOn(other, 'Start').click();
  await other.getByText(/^([1-4]\d|5[0-6]) sec\.$/).waitFor();
  await buttonOn(other, 'Stop').click();
  await buttonOn(other, 'Start').waitFor();
  await expectSlots();

  for (const lamp of lamps) await lamp.unplug();
  // Uses the second phone. On the first one, the latest start may only appear now, and turn the button into "Stop" just
  // before the press.
  await expectRefusal(other);
});
