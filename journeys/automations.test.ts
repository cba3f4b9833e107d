import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
let page: Page;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();

beforeAll(async () => {
  app = await startAppUnderTest();
  ({ page } = await app.openPhone());
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Automation Service' }).click();
});
afterAll(() => app.close());

it('one device sets others going, and a second automation with that trigger is refused', async () => {
  const [kitchen, bedside, vacuum] = ['Kitchen lamp', 'Bedside lamp', 'Robot vacuum'].map((name) =>
    app.home.device(name),
  );
  for (const lamp of [kitchen, bedside]) lamp!.change({ status: 'off' });
  const pick = async (...names: string[]) => {
    await button(/^Devices/).click();
    for (const name of names) await page.getByRole('checkbox', { name, exact: true }).last().click();
    await button('Select').click();
  };
  const addTrigger = async () => {
    await button('Create automation').click();
    await button('Add new trigger').click();
    await button('Device').click();
    await pick('Kitchen lamp');
    await button('Save trigger').click();
    await button('Add new action').click();
  };
  await page.getByRole('tab', { name: 'Automation', exact: true }).click();
  await addTrigger();
  await pick('Bedside lamp', 'Robot vacuum');
  await page.getByRole('switch', { name: /Start/ }).last().click();
  await button('Save action').click();
  await button('Save automation').click();
  await button('Automation 1').waitFor();
  kitchen!.change({ status: 'on' });
  await expect.poll(() => [bedside!.state.status, vacuum!.state.cleaning]).toEqual(['on', 'on']);

  await button('Add').click();
  await addTrigger();
  await pick('Bedside lamp');
  await button('Save action').click();
  await button('Save automation').click();
  await page.getByText('Duplicate trigger').waitFor();
  expect(app.home.cloud.data.value.accounts[0]!.settings.automations).toHaveLength(1);
});
