import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { expectCommands } from './expectCommands.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();

/** Opens the effects of a room's lamps on a new phone. */
async function openEffects(): Promise<Page> {
  const { page } = await app.openPhone();
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Rooms' }).click();
  await button(page, 'Bedroom').click();
  await page.getByText('All lights').waitFor();
  await button(page, 'Bedroom').click();
  await page.getByRole('tab', { name: 'Effects' }).or(button(page, 'Effects')).click();
  return page;
}

it('an effect that is created on one phone appears on the other, and plays only on the room’s lamps', async () => {
  const [page, other] = [await openEffects(), await openEffects()];
  const { faults, journal } = app.home.cloud;
  await button(page, 'Add').click();
  await page.getByPlaceholder('i.e. Sunset').fill('Party');
  await page.getByRole('button', { name: 'CW' }).click();
  await page.getByRole('textbox', { name: 'HEX' }).fill('FF8000');

  // A refusal causes a single alert, and the entered effect is kept.
  faults.add({ what: 'POST /effects*', status: 422, times: 1 });
  await button(page, 'Save').click();
  await button(page, 'OK').click();
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  await button(page, 'Save').click();

  await button(other, 'Party copy').click();
  const [lamp, purifier] = ['Bedside lamp', 'Air purifier'].map(app.home.device);
  const commands = '5ch 65535 32896 0 0 0 65535 0;p 5000;l 0;';
  const [account] = app.home.cloud.data.value.accounts;
  const scene = String(account!.effects.find(({ label }) => label === 'Party copy')?.id);
  await expectCommands(lamp!, [{ action: 'routine_run', id: '0', scene, commands }]);
  expect(purifier!.state).not.toHaveProperty('active_scene', scene);
  expect(journal.list('POST /effects/addUpdateEffects')).toHaveLength(2);
});
