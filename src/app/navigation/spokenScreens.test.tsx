import { beforeAll, describe, expect, it, test } from 'vitest';
import { page } from 'vitest/browser';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { findControlsOutOfReach } from '../testing/findControlsOutOfReach';
import { germanScreens, openGermanScreen, untilHeadingFocused } from '../testing/openGermanScreen';
import { lamp, purifier, strip } from '../testing/sampleHome';

// Blind users hear the name of each control from a screen reader. Here, their app is in German. `findFaultyAnnouncements`
// returns names that they wouldn't understand, such as 'English: "Save"'.

// In landscape format, a phone has the least room for controls.
beforeAll(() => page.viewport(640, 360));

test.each(germanScreens)('blind users can reach and understand all controls on %s', async (name) => {
  const screen = await openGermanScreen(name);

  await expect.poll(findControlsOutOfReach).toEqual([]); // not even by scrolling
  expect(screen.findFaultyAnnouncements()).toEqual([]);

  await screen.expandAllSections();
  expect(screen.findFaultyAnnouncements()).toEqual([]);
});

describe('all controls are announced in German', () => {
  it.each([
    ['a lamp', lamp],
    ['an LED strip', strip],
    ['an air purifier', purifier],
  ])('on each tab of %s', async (_, { localDeviceId }) => {
    const screen = await openGermanScreen(RoomRoute.DEVICES);
    navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
    await untilHeadingFocused();

    await screen.openEachTab(() => expect(screen.findFaultyAnnouncements()).toEqual([]));
  });

  it('while a lamp is disconnected', async () => {
    const screen = await openGermanScreen(RoomRoute.DEVICES);

    screen.disconnect(lamp);

    const lampSwitch = page.getByRole('switch', { name: lamp.name });
    await expect.element(lampSwitch).toHaveAttribute('aria-disabled', 'true');
    expect(screen.findFaultyAnnouncements()).toEqual([]);
  });

  it('in the time picker', async () => {
    const screen = await openGermanScreen(ModalRoute.ADD_ROUTINE);

    await page.getByRole('button', { name: 'Uhrzeit' }).click();

    await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
    expect(screen.findFaultyAnnouncements()).toEqual([]);
  });

  it('in each of the three ways to choose a colour for a step of an effect', async () => {
    const screen = await openGermanScreen(ModalRoute.EDIT_EFFECT);
    const firstStep = page.getByRole('button', { expanded: false }).first(); // steps are collapsed at first
    await firstStep.click();

    for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
      await page.getByRole('button', { name: way }).click();
      expect(screen.findFaultyAnnouncements()).toEqual([]);
    }
  });
});
