import { expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { RouteName } from '#/core/navigation/navigation';
import { AdminRoute, AuthRoute, IntroRoute, RoomRoute, Route } from '#/core/navigation/routes';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { findFaultyControls, markGermanTexts } from './announcedControls';
import { everyScreen, openingOf, openScreen } from './openScreen';

/** Screens for administrators, which are always in English. */
const adminTools: readonly RouteName[] = Object.values(AdminRoute);

export const germanScreens = everyScreen.filter((name) => !adminTools.includes(name));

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

let switchingToGerman: Promise<void> | undefined;

/** Opens a screen of the app in German. Fails if the heading doesn't get the focus. */
export async function openGermanScreen(name: RouteName) {
  switchingToGerman ??= markGermanTexts();
  await switchingToGerman;
  const { store, connect } = await openScreen(name);
  if (!startScreens.includes(name)) await untilHeadingFocused();
  const { params } = openingOf(name); // what the previous screen has passed to this one, such as English rows of a list

  return {
    disconnect({ localDeviceId }: Pick<DeviceRecord, 'localDeviceId'>) {
      connect(localDeviceId, { status: 'offline' }); // replaces the connection that the device had
    },

    /**
     * Returns what is wrong with the controls that a screen reader announces now, such as `English: "Save"` or
     * `nameless: ""`. Names that users have chosen, and texts from the cloud, may be in any language.
     */
    findFaultyAnnouncements: () => findFaultyControls({ exceptNamesIn: [store.getState(), params] }),

    /** Opens one tab after the other, and calls `check` for each. */
    async openEachTab(check: () => void) {
      const tabs = page.getByRole('tab');
      await expect.poll(() => tabs.elements().length).toBeGreaterThan(1);
      for (let index = 0; index < tabs.elements().length; index++) {
        const tab = tabs.nth(index);
        await userEvent.click(tab);
        await expect.element(tab).toHaveAttribute('aria-selected', 'true');
        check();
      }
    },

    async expandAllSections() {
      const collapsed = page.getByRole('button', { expanded: false });
      while (collapsed.elements().length > 0) await userEvent.click(collapsed.first());
    },
  };
}

/** Waits until the heading of the front screen has the focus. The heading of the previous screen may still have it. */
export const untilHeadingFocused = () =>
  expect
    .poll(() => document.activeElement?.matches('h1:not([aria-hidden=true] *, [inert] *)'), {
      message: 'The heading has the focus',
    })
    .toBe(true);
