import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, IntroRoute, ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { findOutOfReach } from '../testing/findOutOfReach';
import { lamp, purifier, strip } from '../testing/furnishedHome';
import {
  collectNames,
  findNestedControls,
  type HeardControl,
  hearControls,
  markGermanTexts,
} from '../testing/hearControls';
import { everyScreen, openingOf, openScreen } from '../testing/openScreen';

vi.mock('#/communication/cloud/socket/socket');
beforeAll(markGermanTexts);
// Held sideways a phone has the least room for what must be within reach.
beforeAll(() => page.viewport(640, 360));

/** Where the app begins nobody has pressed anything yet, and the focus stays where it is. */
const beginnings: readonly RouteName[] = [
  Route.TAB,
  Route.DEVICES_GROUPS_ROOMS,
  Route.DEVICE_GROUP_ROOM,
  RoomRoute.DEVICES,
  IntroRoute.INTRO,
  IntroRoute.HOME,
];
/** They speak English to everybody. */
const adminTools: readonly RouteName[] = Object.values(AdminRoute);

/** What may be wrong with a control for those who only hear it. */
const faults: Record<string, (control: HeardControl) => boolean> = {
  nameless: ({ texts }) => !texts[0]?.trim(),
  'only a letter': ({ texts }) => /^«?\p{L}»?$/u.test(texts[0] ?? ''),
  'only an example': ({ texts }) => /^«z\. B\./.test(texts[0] ?? ''),
  'only numbered': ({ texts }) => /^«[^«»]*» [1-9]\d*$/.test(texts[0] ?? ''),
  English: ({ foreign }) => foreign !== '',
  'seen and not said': ({ unsaid }) => unsaid.length > 0,
  'locked for no reason': ({ isLocked, texts }) => isLocked && !texts[1],
};

function expectGoodNames(names: readonly string[]) {
  const controls = hearControls(names);
  for (const [fault, isFaulty] of Object.entries(faults))
    expect(controls.filter(isFaulty), fault).toEqual([]);
  expect(findNestedControls()).toEqual([]);
}

const arriveAtHeadline = () => expect.poll(() => document.activeElement?.matches('h1')).toBe(true);

test.each(everyScreen.filter((name) => !adminTools.includes(name)))(
  '%s begins at its headline, and each of its controls has a German name and a place within reach',
  async (name) => {
    const { store } = await openScreen(name);
    if (!beginnings.includes(name)) await arriveAtHeadline();
    await expect.poll(findOutOfReach).toEqual([]);
    const names = collectNames([store.getState(), openingOf(name).params]);
    expectGoodNames(names);
    const folded = page.elementLocator(document.body).getByRole('button', { expanded: false });
    while (folded.elements().length > 0) await userEvent.click(folded.first());
    expectGoodNames(names);
  },
);

test.each([lamp, strip, purifier])('so has each tab of $name', async ({ localDeviceId }) => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
  await arriveAtHeadline();
  const tabs = page.getByRole('tab');
  for (const index of tabs.elements().keys()) {
    const tab = tabs.nth(index);
    await userEvent.click(tab);
    await expect.element(tab).toHaveAttribute('aria-selected', 'true');
    expectGoodNames(collectNames(store.getState()));
  }
});

test('so have devices that are away', async () => {
  const { store, connect } = await openScreen(RoomRoute.DEVICES);
  connect(lamp.localDeviceId, { status: 'offline' });
  const control = page.getByRole('switch', { name: lamp.name });
  await expect.element(control).toHaveAttribute('aria-disabled', 'true');
  expectGoodNames(collectNames(store.getState()));
});

test('so have the wheels of a time', async () => {
  const { store } = await openScreen(ModalRoute.ADD_ROUTINE);
  await page.getByRole('button', { name: 'Uhrzeit' }).click();
  await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
  expectGoodNames(collectNames(store.getState()));
});

test('so has each way to the colour of a step', async () => {
  const { store } = await openScreen(ModalRoute.EDIT_EFFECT);
  await page.getByRole('button', { expanded: false }).first().click();
  for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
    await page.getByRole('button', { name: way }).click();
    expectGoodNames(collectNames(store.getState()));
  }
});
