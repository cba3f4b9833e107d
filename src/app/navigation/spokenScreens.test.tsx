import { beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, AuthRoute, IntroRoute, ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { expectGermanControls, markGermanTexts } from '../testing/announcedControls';
import { findControlsOutOfReach } from '../testing/findControlsOutOfReach';
import { everyScreen, openingOf, openScreen } from '../testing/openScreen';
import { lamp, purifier, strip } from '../testing/sampleHome';

// If the app is in German, screen readers must announce all controls in German. Only names that users have chosen may be in
// another language.
beforeAll(markGermanTexts);
// In landscape format, a phone has the least room for controls.
beforeAll(() => page.viewport(640, 360));

/** Screens with which the app starts. All others move the focus to their heading when they open. */
const startScreens: readonly RouteName[] = [
  Route.TAB,
  Route.DEVICES_GROUPS_ROOMS,
  Route.DEVICE_GROUP_ROOM,
  RoomRoute.DEVICES,
  AuthRoute.AUTH,
  AuthRoute.VERIFY,
  IntroRoute.INTRO,
  IntroRoute.HOME,
];
/** Screens for administrators, which are always in English. */
const adminTools: readonly RouteName[] = Object.values(AdminRoute);

const germanScreens = everyScreen.filter((name) => !adminTools.includes(name));

// A single test checks both promises, because opening the screens takes most of the time.
test.each(germanScreens)('users can scroll to all controls on %s, and hear them in German', async (name) => {
  const { store } = await openScreen(name);
  if (!startScreens.includes(name)) await untilHeadingFocused();

  await expect.poll(findControlsOutOfReach, { message: 'Controls out of reach' }).toEqual([]);

  const sampleHome = store.getState();
  const sampleTexts = openingOf(name).params; // such as the rows of a list
  expectGermanControls({ exceptNamesIn: [sampleHome, sampleTexts] });
  await expandAllSections();
  expectGermanControls({ exceptNamesIn: [sampleHome, sampleTexts] });
});

test.each([
  ['a lamp', lamp],
  ['an LED strip', strip],
  ['an air purifier', purifier],
])('all controls on each tab of %s are announced in German', async (_, { localDeviceId }) => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
  await untilHeadingFocused();

  const tabs = page.getByRole('tab');
  await expect.poll(() => tabs.elements().length).toBeGreaterThan(1);
  for (let index = 0; index < tabs.elements().length; index++) {
    const tab = tabs.nth(index);
    await userEvent.click(tab);
    await expect.element(tab).toHaveAttribute('aria-selected', 'true');
    expectGermanControls({ exceptNamesIn: store.getState() });
  }
});

test('all controls of disconnected devices are announced in German', async () => {
  const { store, connect: setConnectionStatus } = await openScreen(RoomRoute.DEVICES);

  setConnectionStatus(lamp.localDeviceId, { status: 'offline' });

  const lampSwitch = page.getByRole('switch', { name: lamp.name });
  await expect.element(lampSwitch).toHaveAttribute('aria-disabled', 'true');
  expectGermanControls({ exceptNamesIn: store.getState() });
});

test('all controls of the time picker are announced in German', async () => {
  const { store } = await openScreen(ModalRoute.ADD_ROUTINE);

  await page.getByRole('button', { name: 'Uhrzeit' }).click();

  await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
  expectGermanControls({ exceptNamesIn: store.getState() });
});

test('all controls for the colour of a step are announced in German', async () => {
  const { store } = await openScreen(ModalRoute.EDIT_EFFECT);
  const firstStep = page.getByRole('button', { expanded: false }).first(); // steps are collapsed at first
  await firstStep.click();

  for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
    await page.getByRole('button', { name: way }).click();
    expectGermanControls({ exceptNamesIn: store.getState() });
  }
});

const untilHeadingFocused = () =>
  expect
    .poll(() => document.activeElement?.matches('h1'), { message: 'The heading has the focus' })
    .toBe(true);

async function expandAllSections(): Promise<void> {
  const collapsed = page.getByRole('button', { expanded: false });
  while (collapsed.elements().length > 0) await userEvent.click(collapsed.first());
}
