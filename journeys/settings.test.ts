import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
let page: Page;
let other: Page;
const errors: string[][] = [];

const device = (name: string) => app.home.device(name);
const openTab = (name: string, phone = page) => phone.getByRole('tab', { name, exact: true }).click();
/** The button that covers a tile. The switch on the tile has the same name. */
const tile = (name: string, phone = page) =>
  phone.locator(`button[aria-label="${name}"]:not([role=switch])`).last();
const power = (name: string, phone = page) => phone.getByRole('switch', { name, exact: true }).last();
const button = (name: string | RegExp) => page.getByRole('button', { name }).last();
const back = () => page.getByRole('button', { name: 'back' }).last().click();

/** Returns the messages with this key that the device has received since its journal was cleared. */
const messagesTo = (name: string, key: string) =>
  device(name)
    .journal.list()
    .map(({ body }) => body)
    .filter((body) => key in Object(body));

async function openSettings(name: string) {
  await tile(name).click();
  await page.getByRole('button', { name: 'settings' }).last().click();
  await page.getByText('Settings', { exact: true }).last().waitFor();
}

async function setTime(row: string, keys: string) {
  await button(new RegExp(`^${row}`)).click();
  for (const key of ['backspace', 'backspace', 'backspace', 'backspace', ...keys])
    await page.getByRole('button', { name: key, exact: true }).click();
  await button('Set time').click();
}

async function press(name: string, status: string) {
  await power(name).click();
  await expect.poll(() => device(name).state.status).toBe(status);
}

beforeAll(async () => {
  app = await startAppUnderTest();
  const phones = [await app.openPhone(), await app.openPhone()];
  [page, other] = phones.map((phone) => phone.page) as [Page, Page];
  errors.push(...phones.map((phone) => phone.errors));
  for (const phone of phones) await logIn(phone.page, app.home.cloud.demoAccount);
});
afterAll(() => app.close());

it('shows a new group on the other phone, with a number if its name is already used', async () => {
  await openTab('Groups', other);
  await page.getByRole('button', { name: 'Add', exact: true }).first().click();
  await page.getByText('Create device group').click();
  await page.getByRole('textbox').fill('   ');
  await page.getByRole('checkbox', { name: 'Sofa lamp' }).click();
  await page.getByRole('checkbox', { name: 'Robot vacuum' }).waitFor({ state: 'detached' });
  expect(await button('Save').getAttribute('aria-disabled')).toBe('true');
  await page.getByRole('textbox').fill('Evening light');
  await button('Save').click();
  await tile('Evening light 2', other).waitFor();
});

it('a lamp fades as set, even if it was unplugged when the setting was changed', async () => {
  const sofa = device('Sofa lamp');
  sofa.change({ status: 'off' });
  await openTab('Devices');
  await openSettings('Sofa lamp');
  await setTime('Switch On Transition', '1234');
  await page.getByText('12 s 34 cs').waitFor();
  await expect.poll(() => sofa.state.fade).toEqual({ in: 12_340, out: 0 });
  await back();
  await back();

  sofa.journal.clear();
  await press('Sofa lamp', 'on');
  await press('Sofa lamp', 'off');
  expect(messagesTo('Sofa lamp', 'fade')).toEqual([]);

  await openSettings('Sofa lamp');
  await sofa.unplug();
  await setTime('Switch On Transition', '200');
  await page.getByText('2 s', { exact: true }).waitFor();
  await back();
  await back();
  await sofa.plugIn();
  await page.locator('[role=switch][aria-label="Sofa lamp"]:not([aria-disabled=true])').last().waitFor();
  await press('Sofa lamp', 'on');
  expect(messagesTo('Sofa lamp', 'status')).toContainEqual(
    expect.objectContaining({ status: 'on', fade: { in: 2000 } }),
  );
});

it('switches the lamps of a room with the room’s own fade, even after the room was renamed', async () => {
  const lamps = ['Kitchen lamp', 'Dining lamp'];
  for (const name of lamps) device(name).change({ status: 'off' });
  await openTab('Rooms');
  await openSettings('Kitchen');
  await setTime('Switch On Room Transition', '150');
  await button('Edit room').click();
  await page.getByRole('textbox').fill('Galley');
  await button('room_kitchen').click();
  await button('room_bbq').click();
  await page.getByRole('button', { name: 'room_garden' }).waitFor({ state: 'detached' });
  await button('Save').click();
  await page.getByText('1 s 50 cs').waitFor();
  await back();
  await back();
  for (const name of lamps) device(name).journal.clear();
  await power('Galley').click();
  for (const name of lamps) {
    await expect
      .poll(() => messagesTo(name, 'status'))
      .toContainEqual(expect.objectContaining({ status: 'on', temp_fade: { in: 1500, out: 0 } }));
  }
});

it('moves a lamp to another room, on both phones', async () => {
  await openTab('Devices');
  await openSettings('Sofa lamp');
  await button(/^Room/).click();
  await button('Bedroom').click();
  await button('Room Bedroom').waitFor();
  await back();
  await back();
  for (const phone of [page, other]) {
    await openTab('Rooms', phone);
    await tile('Living room', phone).click();
    await tile('Shelf strip', phone).waitFor();
    await expect.poll(() => tile('Sofa lamp', phone).isVisible()).toBe(false);
    await phone.getByRole('button', { name: 'back' }).last().click();
    await tile('Bedroom', phone).click();
    await tile('Sofa lamp', phone).waitFor();
    await phone.getByRole('button', { name: 'back' }).last().click();
  }
});

it('removes a lamp everywhere, and closes its open screen on the other phone', async () => {
  await openTab('Devices', other);
  await tile('Bedside lamp', other).click();
  await other.getByRole('button', { name: 'settings' }).last().waitFor();
  await openTab('Devices');
  await openSettings('Bedside lamp');
  const { journal } = device('Bedside lamp');
  await button('Remove device').click();
  await button('Yes').click();
  await journal.waitFor(({ what }) => what.includes('factory_reset'));
  for (const phone of [page, other]) {
    await phone.getByRole('tab', { name: 'Groups' }).waitFor();
    await expect.poll(() => phone.getByText('Bedside lamp').count()).toBe(0);
  }
});

it('resets the hours of a worn part only if the vacuum accepts that', async () => {
  await openSettings('Robot vacuum');
  await button('Care & Maintenance').click();
  for (const hours of [42, 57, 72]) await page.getByText(`Total runtime ${hours} hours`).waitFor();
  const { journal, atHome } = device('Robot vacuum');
  const runtime = (hours: number) => page.getByText(`Total runtime ${hours} hours`).last().waitFor();

  await button(/^Filter/).click();
  await button('Reset runtime').click();
  await journal.waitFor(({ body }) => (body as { action?: string } | undefined)?.action === 'reset');
  expect(messagesTo('Robot vacuum', 'filter')).toContainEqual(
    expect.objectContaining({ action: 'reset', filter: true }),
  );
  await runtime(0);
  await back();
  await button(/^Filter Total runtime 0/).waitFor();

  await button(/^Main Brush/).click();
  atHome.faults.add({ what: 'request', status: 500, times: 1 });
  await button('Reset runtime').click();
  await expect.poll(() => messagesTo('Robot vacuum', 'rollingbrush').length).toBeGreaterThan(0);
  await runtime(57);
  await back();
  await button(/^Main Brush Total runtime 57/).waitFor();
  expect(errors.flat()).toEqual([]);
});
