import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, IntroRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { lamp, purifier, strip } from '../testing/furnishedHome';
import { collectNames, findNestedControls, hearControls, markGermanTexts } from '../testing/hearControls';
import { everyScreen, openingOf, openScreen } from '../testing/openScreen';

vi.mock('#/communication/cloud/socket/socket');
beforeAll(markGermanTexts);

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

function expectGoodNames(names: readonly string[]) {
  const controls = hearControls(names);
  expect(
    controls.filter(({ texts }) => !texts[0]?.trim()),
    'nameless',
  ).toEqual([]);
  expect(
    controls.filter(({ foreign }) => foreign),
    'English',
  ).toEqual([]);
  expect(findNestedControls()).toEqual([]);
}

const arriveAtHeadline = () => expect.poll(() => document.activeElement?.matches('h1')).toBe(true);

test.each(everyScreen.filter((name) => !adminTools.includes(name)))(
  '%s begins at its headline, and each of its controls has a German name and a place of its own',
  async (name) => {
    const { store } = await openScreen(name);
    if (!beginnings.includes(name)) await arriveAtHeadline();
    expectGoodNames(collectNames([store.getState(), openingOf(name).params]));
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
