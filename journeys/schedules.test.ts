import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

const DAY = 24 * 3_600_000;

let app: AppUnderTest;
let page: Page;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const device = (name: string) => app.home.device(name);

beforeAll(async () => {
  app = await startAppUnderTest();
  ({ page } = await app.openPhone());
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Automation Service' }).click();
});
afterAll(() => app.close());

async function addTask(...devices: string[]) {
  await button('Add new task').click();
  await button(/^Devices/).click();
  for (const name of devices) await page.getByRole('checkbox', { name, exact: true }).last().click();
  await button('Select').click();
  await button('Save task').click();
}

it('a routine switches its lamps on by itself, the next day too', async () => {
  await page.getByRole('tab', { name: 'Routine' }).click();
  await button('Create routine').click();
  await page.getByRole('textbox').last().fill('Morning');
  for (const day of ['Mon', 'Tues', 'Wednes', 'Thurs', 'Fri', 'Satur', 'Sun'])
    await button(`${day}day`).click();
  await addTask('Kitchen lamp', 'Dining lamp');
  await button('Save routine').click();
  await page.getByText(/^Every day \d\d:\d\d$/).waitFor();
  const lamps = ['Kitchen lamp', 'Dining lamp'].map(device);
  for (const { journal } of lamps)
    await journal.waitFor(({ body }) => (body as { action?: string }).action === 'put');
  app.home.clock.advance(DAY);
  await expect.poll(() => lamps.map(({ state }) => state.status)).toEqual(['on', 'on']);
});

it('a timer that no lamp could take stays stopped, and says why', async () => {
  await page.getByRole('tab', { name: 'Timer' }).click();
  await button('Create timer').click();
  await page.getByRole('textbox').last().fill('Eggs');
  await addTask('Sofa lamp');
  await button('Save timer').click();
  await device('Sofa lamp').unplug();
  await button('Start').click();
  await page.getByText('Saving Timer Failed').waitFor();
  await button('OK').click();
  await button('Start').waitFor();
});
