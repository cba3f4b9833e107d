import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, type OpenPhone, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

const DAY = 24 * 3_600_000;

let app: AppUnderTest;
let phone: OpenPhone;
/** A phone without access to its location. */
let other: OpenPhone;

const button = ({ page }: OpenPhone, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last();
const toggle = ({ page }: OpenPhone, name: string) => page.getByRole('switch', { name, exact: true });
const openAutomations = ({ page }: OpenPhone) =>
  page.getByRole('tab', { name: 'Automation Service' }).click();
const alert = ({ page }: OpenPhone) =>
  page.getByRole('alertdialog', { name: 'Automation service error occured' });
const device = (name: string) => app.home.device(name);
const inCloud = () => app.home.cloud.data.value.accounts[0]!.settings.automations;

beforeAll(async () => {
  app = await startAppUnderTest();
  phone = await app.openPhone();
  other = await app.openPhone({ phone: { locationPermission: 'denied' } });
  const open = async (each: OpenPhone) => {
    await logIn(each.page, app.home.cloud.demoAccount);
    await openAutomations(each);
  };
  await Promise.all([phone, other].map(open));
});
afterAll(() => app.close());

async function pick(...names: string[]) {
  const { page } = phone;
  await page
    .getByRole('button', { name: /^Devices/ })
    .last()
    .click();
  for (const name of names) await page.getByRole('checkbox', { name, exact: true }).last().click();
  await button(phone, 'Select').click();
}

it('a trigger keeps the location of its sunset when a phone without a location renames it', async () => {
  device('Sofa lamp').change({ status: 'off' });
  await button(phone, 'Create automation').click();
  await phone.page.getByRole('textbox').last().fill('Dusk');
  await button(phone, 'Add new trigger').click();
  await button(phone, 'Sun').click();
  await phone.page.getByRole('switch', { name: 'Every day' }).last().click();
  for (const name of ['After', 'Sunset']) await phone.page.getByRole('checkbox', { name }).click();
  await button(phone, 'Save trigger').click();
  await button(phone, 'Add new action').click();
  await pick('Sofa lamp');
  await button(phone, 'Save action').click();
  await button(phone, 'Save automation').click();

  await button(other, 'Dusk').click();
  await other.page.getByRole('button', { name: /^Triggers 1/ }).click();
  await other.page.getByRole('textbox').last().fill('Lights on');
  await button(other, 'Save trigger').click();
  await button(other, 'Save automation').click();
  await expect
    .poll(inCloud)
    .toMatchObject([{ triggers: [{ name: 'Lights on', sun: { latitude: 52.52, longitude: 13.405 } }] }]);
  // While the days get longer, the sun sets up to two minutes later each day, so 24 hours may not include a sunset.
  app.home.clock.advance(DAY + 5 * 60_000);
  await expect.poll(() => device('Sofa lamp').state.status).toBe('on');
});

it('one device switches others, and a second automation with the same trigger is refused', async () => {
  await other.page.goto('about:blank');
  const [kitchen, bedside, vacuum] = ['Kitchen lamp', 'Bedside lamp', 'Robot vacuum'].map(device);
  for (const lamp of [kitchen, bedside]) lamp!.change({ status: 'off' });
  const addTrigger = async () => {
    await button(phone, 'Add').click();
    await button(phone, 'Create automation').click();
    await button(phone, 'Add new trigger').click();
    await button(phone, 'Device').click();
    await pick('Kitchen lamp');
    await button(phone, 'Save trigger').click();
    await button(phone, 'Add new action').click();
  };
  await addTrigger();
  await pick('Bedside lamp', 'Robot vacuum');
  await phone.page.getByRole('switch', { name: /Start/ }).last().click();
  await button(phone, 'Save action').click();
  await button(phone, 'Save automation').click();
  await button(phone, 'Automation 2').waitFor();
  kitchen!.change({ status: 'on' });
  await expect.poll(() => [bedside!.state.status, vacuum!.state.cleaning]).toEqual(['on', 'on']);

  await addTrigger();
  await pick('Bedside lamp');
  await button(phone, 'Save action').click();
  await button(phone, 'Save automation').click();
  await phone.page.getByText('Duplicate trigger').waitFor();
  expect(inCloud()).toHaveLength(2);
  await button(phone, 'OK').click();
  await button(phone, 'close').click();
});

it('two automations can be switched at once, and both are switched back if the cloud refuses that', async () => {
  const { faults } = app.home.cloud;
  const both = toggle(phone, 'Dusk').or(toggle(phone, 'Automation 2'));
  const switchBoth = () =>
    both.evaluateAll((switches) => {
      for (const each of switches) (each as HTMLElement).click();
    });
  const shown = () => both.evaluateAll((switches) => switches.map((each) => each.ariaChecked));
  faults.add({ what: 'POST /automation-service', delay: 1000 });
  await switchBoth();
  await expect.poll(() => inCloud().map(({ isEnabled }) => isEnabled)).toEqual([false, false]);
  expect(await shown()).toEqual(['false', 'false']);

  faults.clear();
  faults.add({ what: 'POST /automation-service', status: 500 });
  await switchBoth();
  for (const _ of inCloud()) {
    await alert(phone).waitFor();
    await button(phone, 'OK').click();
  }
  await expect.poll(shown).toEqual(['false', 'false']);
  faults.clear();
});

it('a phone that could not load an automation does not remove it with a change of its own', async () => {
  const { faults } = app.home.cloud;
  faults.add({ what: 'GET /settings', status: 500 });
  await other.page.goto(other.phone.url);
  await openAutomations(other);
  await toggle(other, 'Dusk').click();
  await alert(other).waitFor();
  expect(inCloud().map(({ name }) => name)).toEqual(['Dusk', 'Automation 2']);
  faults.clear();
});
