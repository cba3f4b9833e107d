import { beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, IntroRoute, ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { expectSpokenControls, markGermanTexts } from '../testing/announcedControls';
import { findOutOfReach } from '../testing/findOutOfReach';
import { everyScreen, openingOf, openScreen } from '../testing/openScreen';
import { lamp, purifier, strip } from '../testing/sampleHome';

beforeAll(markGermanTexts);
// In landscape format, a phone has the least room for controls.
beforeAll(() => page.viewport(640, 360));

/** Screens with which the app starts. Nothing has been pressed by then, so the focus stays where it is. */
const startScreens: readonly RouteName[] = [
  Route.TAB,
  Route.DEVICES_GROUPS_ROOMS,
  Route.DEVICE_GROUP_ROOM,
  RoomRoute.DEVICES,
  IntroRoute.INTRO,
  IntroRoute.HOME,
];
/** Screens for administrators, which are always in English. */
const adminTools: readonly RouteName[] = Object.values(AdminRoute);

test.each(everyScreen.filter((name) => !adminTools.includes(name)))(
  '%s focuses its heading, and all its controls are announced in German and can be reached',
  async (name) => {
    const { store } = await openScreen(name);
    if (!startScreens.includes(name)) await untilHeadingFocused();
    await expect.poll(findOutOfReach).toEqual([]);
    const userData = [store.getState(), openingOf(name).params];
    expectSpokenControls(userData);

    await expandAllSections();
    expectSpokenControls(userData);
  },
);

test.each([
  ['a lamp', lamp],
  ['an LED strip', strip],
  ['an air purifier', purifier],
])('all controls on each tab of %s are announced in German', async (_, { localDeviceId }) => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
  await untilHeadingFocused();

  const tabs = page.getByRole('tab');
  for (let index = 0; index < tabs.elements().length; index++) {
    const tab = tabs.nth(index);
    await userEvent.click(tab);
    await expect.element(tab).toHaveAttribute('aria-selected', 'true');
    expectSpokenControls(store.getState());
  }
});

test('all controls of disconnected devices are announced in German', async () => {
  const { store, connect } = await openScreen(RoomRoute.DEVICES);

  connect(lamp.localDeviceId, { status: 'offline' });

  const lampSwitch = page.getByRole('switch', { name: lamp.name });
  await expect.element(lampSwitch).toHaveAttribute('aria-disabled', 'true');
  expectSpokenControls(store.getState());
});

test('all controls of the time picker are announced in German', async () => {
  const { store } = await openScreen(ModalRoute.ADD_ROUTINE);

  await page.getByRole('button', { name: 'Uhrzeit' }).click();

  await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
  expectSpokenControls(store.getState());
});

test('all controls for the colour of a step are announced in German', async () => {
  const { store } = await openScreen(ModalRoute.EDIT_EFFECT);
  await page.getByRole('button', { expanded: false }).first().click();

  for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
    await page.getByRole('button', { name: way }).click();
    expectSpokenControls(store.getState());
  }
});

const untilHeadingFocused = () => expect.poll(() => document.activeElement?.matches('h1')).toBe(true);

async function expandAllSections(): Promise<void> {
  const collapsed = page.elementLocator(document.body).getByRole('button', { expanded: false });
  while (collapsed.elements().length > 0) await userEvent.click(collapsed.first());
}
