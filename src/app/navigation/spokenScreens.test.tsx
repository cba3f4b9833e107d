import { beforeAll, describe, expect, it, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, navigationRef, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { getAllEffects } from '#/devices/effects/effectsSlice';
import { everyScreen } from '../testing/openings';
import { openScreen, untilHeadingFocused } from '../testing/openScreen';
import * as sampleHome from '../testing/sampleHome';
import { findControlsOutOfReach, findFaultyControls, markGermanTexts } from './testing/screenReader';

// Blind users hear the name of each control from a screen reader. These tests open every screen in German, on a phone that
// is held sideways.

/** Returns what blind users wouldn't understand, such as 'English (Save): "Save"'. */
const findFaultsOnScreen = () => {
  const effects = getAllEffects(getState()); // the built-in ones have English names in every language
  const textsFromCloud = getState().app.config; // such as the names of sounds
  const { params } = navigationRef.getCurrentRoute() ?? {}; // what the previous screen has passed to this one
  return findFaultyControls({ exceptNamesIn: [sampleHome, effects, textsFromCloud, params] });
};

/** Screens that are always in English. */
const adminScreens: readonly RouteName[] = Object.values(AdminRoute);

beforeAll(async () => {
  await page.viewport(640, 360); // In landscape format, a phone has the least room for controls.
  await markGermanTexts();
});

test.each(everyScreen.filter((name) => !adminScreens.includes(name)))(
  '%s opens, and blind users can reach and understand all its controls',
  async (name) => {
    const { logError } = await openScreen(name);

    await expect.poll(findControlsOutOfReach).toEqual([]); // not even by scrolling
    expect(findFaultsOnScreen()).toEqual([]);

    await expandSections();
    expect(findFaultsOnScreen(), 'with all sections expanded').toEqual([]);
    expect(logError).not.toHaveBeenCalled();
  },
);

describe('all controls are announced in German', () => {
  it.each([
    ['a lamp', sampleHome.lamp],
    ['an LED strip', sampleHome.strip],
    ['an air purifier', sampleHome.purifier],
  ])('on each tab of %s', async (_, { localDeviceId }) => {
    await openScreen(RoomRoute.DEVICES);
    navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
    await untilHeadingFocused();

    const tabs = page.getByRole('tab');
    await expect.poll(() => tabs.elements().length).toBeGreaterThan(1);
    for (let index = 0; index < tabs.elements().length; index++) {
      await userEvent.click(tabs.nth(index));
      await expect.element(tabs.nth(index)).toHaveAttribute('aria-selected', 'true');
      expect(findFaultsOnScreen()).toEqual([]);
    }
  });

  it('while a lamp is disconnected', async () => {
    const { setConnection } = await openScreen(RoomRoute.DEVICES);

    setConnection(sampleHome.lamp.localDeviceId, { status: 'offline' }); // replaces the connection that the lamp had

    const lampSwitch = page.getByRole('switch', { name: sampleHome.lamp.name });
    await expect.element(lampSwitch).toHaveAttribute('aria-disabled', 'true');
    expect(findFaultsOnScreen()).toEqual([]);
  });

  it('in the time picker', async () => {
    await openScreen(ModalRoute.ADD_ROUTINE);

    await page.getByRole('button', { name: 'Uhrzeit' }).click();

    await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
    expect(findFaultsOnScreen()).toEqual([]);
  });

  it('in each of the three ways to choose a colour for a step of an effect', async () => {
    await openScreen(ModalRoute.EDIT_EFFECT);
    const firstStep = page.getByRole('button', { expanded: false }).first(); // steps are collapsed at first
    await firstStep.click();

    for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
      await page.getByRole('button', { name: way }).click();
      expect(findFaultsOnScreen()).toEqual([]);
    }
  });
});

async function expandSections() {
  const collapsed = page.getByRole('button', { expanded: false });
  while (collapsed.elements().length > 0) {
    const section = collapsed.elements()[0]!;
    await userEvent.click(section);
    await expect
      .element(section, { message: `"${section.textContent}" expands` })
      .toHaveAttribute('aria-expanded', 'true');
  }
}
