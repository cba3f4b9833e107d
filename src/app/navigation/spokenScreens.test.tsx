import { beforeAll, describe, expect, it, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, AuthRoute, IntroRoute, ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { findFaultyControls, markGermanTexts } from '../testing/announcedControls';
import { everyScreen, openingOf, openScreen } from '../testing/openScreen';
import { lamp, purifier, strip } from '../testing/sampleHome';

// Blind users hear the name of each control from a screen reader. Here, their app is in German. `findFaults` returns names
// that they wouldn't understand, such as 'English: "Save"'.

/** Screens for administrators, which are always in English. */
const adminTools: readonly RouteName[] = Object.values(AdminRoute);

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

beforeAll(async () => {
  await page.viewport(640, 360); // In landscape format, a phone has the least room for controls.
  await markGermanTexts();
});

test.each(everyScreen.filter((name) => !adminTools.includes(name)))(
  'blind users can reach and understand all controls on %s',
  async (name) => {
    const { findFaults } = await openGermanScreen(name);

    await expect.poll(findControlsOutOfReach).toEqual([]); // not even by scrolling
    expect(findFaults()).toEqual([]);

    const collapsedSections = page.getByRole('button', { expanded: false });
    while (collapsedSections.elements().length > 0) await userEvent.click(collapsedSections.first());
    expect(findFaults()).toEqual([]);
  },
);

describe('all controls are announced in German', () => {
  it.each([
    ['a lamp', lamp],
    ['an LED strip', strip],
    ['an air purifier', purifier],
  ])('on each tab of %s', async (_, { localDeviceId }) => {
    const { findFaults } = await openGermanScreen(RoomRoute.DEVICES);
    navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
    await untilHeadingFocused();

    const tabs = page.getByRole('tab');
    await expect.poll(() => tabs.elements().length).toBeGreaterThan(1);
    for (let index = 0; index < tabs.elements().length; index++) {
      await userEvent.click(tabs.nth(index));
      await expect.element(tabs.nth(index)).toHaveAttribute('aria-selected', 'true');
      expect(findFaults()).toEqual([]);
    }
  });

  it('while a lamp is disconnected', async () => {
    const { connect, findFaults } = await openGermanScreen(RoomRoute.DEVICES);

    connect(lamp.localDeviceId, { status: 'offline' }); // replaces the connection that the lamp had

    const lampSwitch = page.getByRole('switch', { name: lamp.name });
    await expect.element(lampSwitch).toHaveAttribute('aria-disabled', 'true');
    expect(findFaults()).toEqual([]);
  });

  it('in the time picker', async () => {
    const { findFaults } = await openGermanScreen(ModalRoute.ADD_ROUTINE);

    await page.getByRole('button', { name: 'Uhrzeit' }).click();

    await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
    expect(findFaults()).toEqual([]);
  });

  it('in each of the three ways to choose a colour for a step of an effect', async () => {
    const { findFaults } = await openGermanScreen(ModalRoute.EDIT_EFFECT);
    const firstStep = page.getByRole('button', { expanded: false }).first(); // steps are collapsed at first
    await firstStep.click();

    for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
      await page.getByRole('button', { name: way }).click();
      expect(findFaults()).toEqual([]);
    }
  });
});

/** Opens a screen, and waits until its heading has the focus. */
async function openGermanScreen(name: RouteName) {
  const home = await openScreen(name);
  if (!startScreens.includes(name)) await untilHeadingFocused();
  const { params } = openingOf(name); // what the previous screen has passed to this one, such as English rows of a list
  return {
    ...home,
    findFaults: () => findFaultyControls({ exceptNamesIn: [home.store.getState(), params] }),
  };
}

/** Waits until the heading of the front screen has the focus. The heading of the previous screen may still have it. */
const untilHeadingFocused = () =>
  expect
    .poll(() => document.activeElement?.matches('h1:not([aria-hidden=true] *, [inert] *)'), {
      message: 'The heading has the focus',
    })
    .toBe(true);

/** Returns the labels of controls that nobody can reach, because they are outside the screen and it doesn't scroll. */
const findControlsOutOfReach = (): (string | null)[] => {
  const CONTROLS = 'button, a, input, [role=button], [role=switch], [role=slider], [role=checkbox]';
  return [...document.querySelectorAll<HTMLElement>(CONTROLS)]
    .filter((control) => control.checkVisibility() && !control.closest('[aria-hidden=true], [inert]'))
    .filter((control) => !isReachable(control))
    .map((control) => control.ariaLabel ?? control.textContent);
};

/** Whether a control is inside the screen, or can be scrolled into view. */
function isReachable(control: HTMLElement): boolean {
  const EDGE = 8; // How many pixels of a control may be outside the screen. Shadows often are.
  let { top, bottom } = control.getBoundingClientRect();
  for (let box = control.parentElement; box; box = box.parentElement) {
    const { overflowY } = getComputedStyle(box);
    if (overflowY === 'visible') continue;
    const area = box.getBoundingClientRect();
    if (overflowY === 'auto') ({ top, bottom } = area);
    else if (top < area.top - EDGE || bottom > area.bottom + EDGE) return false;
  }
  return true;
}
