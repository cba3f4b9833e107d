import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { expectCommands } from './expectCommands.ts';
import { logIn } from './logIn.ts';
import { tapInTurn } from './tapInTurn.ts';

let app: AppUnderTest;
let page: Page;
const lamp = (name: string) => app.home.device(name);
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const tab = (name: string) => page.getByRole('tab', { name, exact: true }).last();
const wheel = () => page.getByRole('slider', { name: 'Color' });
const green = { position: { x: 70, y: 200 } };

async function open(name: string) {
  await page.getByRole('tab', { name: 'Devices' }).click();
  await button(name).click();
}
const goBack = async () => {
  await button('back').click();
  await page.getByRole('tab', { name: 'Devices' }).waitFor();
};

beforeAll(async () => {
  app = await startAppUnderTest();
  ({ page } = await app.openPhone());
  await logIn(page, app.home.cloud.demoAccount);
});
afterAll(() => app.close());

it('a click on the colour wheel turns a white lamp green, and one next to the wheel changes nothing', async () => {
  lamp('Sofa lamp').change({ status: 'on', mode: 'cct', temperature: 3000 });
  await open('Sofa lamp');
  await tab('Color').click();
  lamp('Sofa lamp').journal.clear();
  await wheel().click(green);
  await expectCommands(lamp('Sofa lamp'), [{ mode: 'rgb', color: { green: 255 } }]);
  await wheel().click({ position: { x: 3, y: 3 }, force: true });
  await expectCommands(lamp('Sofa lamp'), []);
});

it('only the last of several quickly tapped effects plays, and can be started again after another one', async () => {
  await tab('Effects').click();
  await tapInTurn(page, ['Warm White', 'Daylight', 'Cold White'].map(button));
  const coldWhite = [{ action: 'routine_run', scene: '102' }];
  await expectCommands(lamp('Sofa lamp'), coldWhite);
  await button('Cold White').click();
  await expectCommands(lamp('Sofa lamp'), []);
  lamp('Sofa lamp').change({ mode: 'cmd', active_scene: 110 });
  await page.locator('[aria-label="Cold White"][aria-pressed=false]').waitFor();
  await button('Cold White').click();
  await expectCommands(lamp('Sofa lamp'), coldWhite);
});

it('hides the controls while the lamp is disconnected, and shows them again afterwards', async () => {
  await lamp('Sofa lamp').unplug();
  await tab('Effects').waitFor({ state: 'detached' });
  expect(await page.getByRole('textbox').inputValue()).toBe('Sofa lamp');
  await lamp('Sofa lamp').plugIn();
  await button('Cold White').waitFor();
});

it('a new name for a lamp appears everywhere, and takes a single request', async () => {
  const { cloud } = app.home;
  const second = await app.openPhone();
  await logIn(second.page, cloud.demoAccount);
  cloud.journal.clear();
  await page.getByRole('textbox').fill('Reading lamp');
  await page.keyboard.press('Enter');
  await goBack();
  await button('Reading lamp').waitFor();
  await second.page.getByRole('button', { name: 'Reading lamp', exact: true }).waitFor();
  const renamings = cloud.journal.list().filter(({ what }) => what.startsWith('PUT /device/'));
  expect(renamings.map(({ body }) => body)).toEqual([{ name: 'Reading lamp' }]);
  await second.page.context().close();
});

it('sends the shield an effect before starting it', async () => {
  await open('Vanteri shield');
  await tab('Effects').click();
  lamp('Vanteri shield').journal.clear();
  await button('Fireplace').click();
  await expectCommands(lamp('Vanteri shield'), [{ action: 'put' }, { action: 'start' }]);
  await goBack();
});

it('sets the colour of a room with one request if any of its lights is reached through the cloud', async () => {
  const lights = ['Sofa lamp', 'Shelf strip', 'Vanteri shield'];
  for (const name of lights) lamp(name).change({ status: 'on', mode: 'cct' });
  await lamp('Sofa lamp').atHome.unplug();
  await page.reload();
  await page.getByRole('tab', { name: 'Rooms' }).click();
  await button('Living room').click();
  for (const name of ['Reading lamp', 'Shelf strip', 'Vanteri shield'])
    await page.locator(`[role=switch][aria-label="${name}"]:not([aria-disabled=true])`).last().waitFor();
  await button('Living room').click();
  await wheel().waitFor();
  const { journal } = app.home.cloud;
  journal.clear();
  await wheel().click(green);
  for (const name of lights)
    await expect.poll(() => lamp(name).state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
  const requests = journal.list().filter(({ what }) => /^(POST|PUT) /.test(what));
  expect(requests).toMatchObject([{ what: 'POST /device/group/state', body: [{}, {}, {}] }]);
});
