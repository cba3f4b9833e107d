import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { expectCommands } from './expectCommands.ts';
import { logIn } from './logIn.ts';
import { tapInTurn } from './tapInTurn.ts';

let app: AppUnderTest;
let page: Page;
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const tab = (name: string) => page.getByRole('tab', { name, exact: true }).last();

beforeAll(async () => {
  app = await startAppUnderTest();
  await addCleanAirGroup();
  ({ page } = await app.openPhone());
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Devices' }).click();
});
afterAll(() => app.close());

/** Adds a second purifier, in a group with the first. */
async function addCleanAirGroup() {
  const { home } = app;
  const { record } = home.device('Air purifier');
  const office = await home.addDevice({ ...record, name: 'Office purifier' });
  home.cloud.data.change(({ accounts }) => {
    const devices = [record, office.record];
    accounts[0]!.settings.deviceGroups.push({ id: 'clean-air', name: 'Clean air', type: 'group', devices });
  });
}

const purifier = () => app.home.device('Air purifier');
const command = (action: string, scene: string) => ({ type: 'routine', action, id: '0', scene });

it('only the last of several quickly tapped scenes is sent to the purifier, and counts down until it is stopped', async () => {
  await button('Air purifier').click();
  await button('Got it').click();
  await tab('Scenes').click();
  purifier().journal.clear();
  await tapInTurn(
    page,
    ['Smoking', 'Meeting', 'Baby'].map((scene) => button(`play ${scene}`)),
  );
  await expectCommands(purifier(), [command('routine_run', '204')]);
  await page.getByText(/^5\d:\d\d min\.$/).waitFor();
  await tab('Overview').click();
  await page.getByText('Scene: Baby').waitFor();
  await tab('Scenes').click();
  await button('stop Baby').click();
  await button('play Baby').waitFor();
  await expectCommands(purifier(), [command('routine_stop', '204')]);
});

it('a running scene that is edited restarts only if its phases change, and can still be stopped', async () => {
  const edit = async (name: string, change: () => Promise<void>) => {
    await tab('Scenes').click();
    await button(name).click();
    await page.getByText('Edit scene').waitFor();
    await change();
    await button('Save').click();
    await page.getByText('Edit scene').waitFor({ state: 'detached' });
    await tab('Overview').click();
  };
  const running = (name: string, tens: number) =>
    Promise.all([
      page.getByText(`Scene: ${name}`).waitFor(),
      page.getByText(new RegExp(`^${tens}\\d:\\d\\d min\\. remaining$`)).waitFor(),
    ]);
  await button('play Smoking').click();
  await expectCommands(purifier(), [command('routine_run', '201')]);
  await edit('Smoking', () => page.getByRole('textbox').fill('Cigars'));
  await running('Cigars', 0);
  await expectCommands(purifier(), []);

  await edit('Cigars', () => button('Add phase').click());
  await running('Cigars', 1);
  await expectCommands(purifier(), [command('routine_run', '201')]);
  await button('stop Scene: Cigars').click();
  await page.getByText('Scene: Cigars').waitFor({ state: 'detached' });
  await tab('Scenes').click();
  purifier().journal.clear();
});

it('a refused scene is not shown as running', async () => {
  const { faults, atHome } = purifier();
  faults.add({ what: 'routine', status: 500 });
  // Holds back the refusal until the scene is shown as running. Otherwise, the test could find the "play" button from
  // before the press.
  atHome.faults.freeze();
  await button('play Meeting').click();
  await button('stop Meeting').waitFor();
  atHome.faults.thaw();
  await button('play Meeting').waitFor();
  faults.clear();
});

it('shows at once that the filter was taken out', async () => {
  const purifier = app.home.device('Air purifier');
  await tab('Overview').click();
  purifier.change({ fremoval_status: 1 });
  await page.getByText('Please insert filter!').click();
  await page.getByText('No filter recognized').waitFor();
  await page.getByText('0%', { exact: true }).last().waitFor();
  purifier.change({ fremoval_status: 0 });
  await page.getByText('HEPA Pet Hair').waitFor();
  await page.getByText('180 days remaining').waitFor();
  await button('back').click();
  await page.getByText('Filter life time').waitFor();
});

it('a group shows its average air quality, and a purifier that refuses to stop a scene still shows the scene', async () => {
  const [first, office] = ['Air purifier', 'Office purifier'].map((name) => app.home.device(name));
  first!.change({ aqi_num: 30 });
  office!.change({ aqi_num: 50 });
  await button('back').click();
  await tab('Groups').click();
  await button('Clean air').click();
  await page.getByText('40', { exact: true }).waitFor();
  await page.getByText('Light pollution').last().waitFor();

  await tab('Scenes').click();
  await button('play Baby').click();
  await page.getByText(/^5\d:\d\d min\.$/).waitFor();
  office!.atHome.faults.add({ what: 'routine', status: 500 });
  await button('stop Baby').click();
  await button('play Baby').waitFor();
  await button('back').click();
  await tab('Devices').click();
  await button('Air purifier').click();
  await page.getByText('Sleep mode').waitFor();
  await button('back').click();
  await button('Office purifier').click();
  await button('Got it').click();
  await page.getByText('Scene: Baby').waitFor();
  await page.getByText(/^5\d:\d\d min\. remaining$/).waitFor();
});

it('a link explains a fault of the vacuum, which can be located once it is connected again', async () => {
  const vacuum = app.home.device('Robot vacuum');
  await vacuum.unplug();
  await page.goto(new URL(`/modal_error/FAULT_LOWPOWER/${vacuum.deviceId}`, page.url()).href);
  await page.getByText('Low battery').first().waitFor();
  const find = page.getByRole('button', { name: /find/i }).last();
  expect(await find.isDisabled()).toBe(true);
  await vacuum.plugIn();
  await expect.poll(() => find.isEnabled()).toBe(true);
  vacuum.journal.clear();
  await find.click();
  await vacuum.journal.waitFor(({ body }) => (body as { beeping?: string }).beeping === 'on');
});
