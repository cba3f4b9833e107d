import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, IntroRoute, ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import {
  type AnnouncedControl,
  collectNames,
  findNestedControls,
  getAnnouncedControls,
  markGermanTexts,
} from '../testing/announcedControls';
import { findOutOfReach } from '../testing/findOutOfReach';
import { everyScreen, openingOf, openScreen } from '../testing/openScreen';
import { lamp, purifier, strip } from '../testing/sampleHome';

vi.mock('#/communication/cloud/socket/socket');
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

/** What may be wrong with a control for users of screen readers, with a check for each. */
const faults: Record<string, (control: AnnouncedControl) => boolean> = {
  nameless: ({ texts }) => !texts[0]?.trim(),
  'only a letter': ({ texts }) => /^«?\p{L}»?$/u.test(texts[0] ?? ''),
  'only an example': ({ texts }) => /^«z\. B\./.test(texts[0] ?? ''),
  'only numbered': ({ texts }) => /^«[^«»]*» [1-9]\d*$/.test(texts[0] ?? ''),
  English: ({ foreignWords }) => foreignWords !== '',
  'visible but not announced': ({ unannounced }) => unannounced.length > 0,
  'disabled without a reason': ({ isDisabledSwitch, texts }) => isDisabledSwitch && !texts[1],
};

function expectGoodNames(names: readonly string[]) {
  const controls = getAnnouncedControls(names);
  for (const [fault, isFaulty] of Object.entries(faults))
    expect(controls.filter(isFaulty), fault).toEqual([]);
  expect(findNestedControls()).toEqual([]);
}

const untilHeadingFocused = () => expect.poll(() => document.activeElement?.matches('h1')).toBe(true);

test.each(everyScreen.filter((name) => !adminTools.includes(name)))(
  '%s focuses its heading, and all its controls have German names and can be reached',
  async (name) => {
    const { store } = await openScreen(name);
    if (!startScreens.includes(name)) await untilHeadingFocused();
    await expect.poll(findOutOfReach).toEqual([]);
    const names = collectNames([store.getState(), openingOf(name).params]);
    expectGoodNames(names);
    const collapsed = page.elementLocator(document.body).getByRole('button', { expanded: false });
    while (collapsed.elements().length > 0) await userEvent.click(collapsed.first());
    expectGoodNames(names);
  },
);

test.each([lamp, strip, purifier])('names all controls on each tab of $name', async ({ localDeviceId }) => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
  await untilHeadingFocused();
  const tabs = page.getByRole('tab');
  for (const index of tabs.elements().keys()) {
    const tab = tabs.nth(index);
    await userEvent.click(tab);
    await expect.element(tab).toHaveAttribute('aria-selected', 'true');
    expectGoodNames(collectNames(store.getState()));
  }
});

test('names all controls of disconnected devices', async () => {
  const { store, connect } = await openScreen(RoomRoute.DEVICES);
  connect(lamp.localDeviceId, { status: 'offline' });
  const control = page.getByRole('switch', { name: lamp.name });
  await expect.element(control).toHaveAttribute('aria-disabled', 'true');
  expectGoodNames(collectNames(store.getState()));
});

test('names all controls of the time picker', async () => {
  const { store } = await openScreen(ModalRoute.ADD_ROUTINE);
  await page.getByRole('button', { name: 'Uhrzeit' }).click();
  await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
  expectGoodNames(collectNames(store.getState()));
});

test('names all controls that choose the colour of a step', async () => {
  const { store } = await openScreen(ModalRoute.EDIT_EFFECT);
  await page.getByRole('button', { expanded: false }).first().click();
  for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
    await page.getByRole('button', { name: way }).click();
    expectGoodNames(collectNames(store.getState()));
  }
});
