import { beforeEach, describe, expect, it } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';

describe('on a phone in landscape, the button for a new effect', () => {
  const addButton = page.getByRole('button', { name: 'Add' });
  const brightness = page.getByRole('slider');

  let home: TestControls;
  beforeEach(async () => {
    home = openTestControls();
    await setScreenSize({ width: 844, height: 470 }); // just high enough to show everything without scrolling
    registerScreens({ [ModalRoute.ADD_EFFECT]: true }); // The button is missing if the app lacks the screen that it opens.
  });

  it.each([
    ['a lamp', { productId: ProductIds.E27_RGB, Controls: LampDualColorWidget }],
    ['an LED shield', { productId: ProductIds.VANTERI_BLACK_SHIELD, Controls: LedShieldDualColorWidget }],
  ])('is above the brightness of %s, and neither covers the other', async (_, { productId, Controls }) => {
    // The button is on the tab for effects, which is open while the light is playing an effect.
    const playingEffect = { status: 'on', mode: 'cmd', active_scene: '103' };
    const light = home.addDevice('light', playingEffect, { productId });

    home.show(<Controls entity={light} />);

    await expect.element(addButton).toBeVisible();
    await expect.element(brightness).toBeVisible();
    expectUncovered(addButton);
    expectUncovered(brightness);
    const endOfButton = addButton.element().getBoundingClientRect().bottom;
    const startOfBrightness = brightness.element().getBoundingClientRect().top;
    expect(endOfButton).toBeLessThanOrEqual(startOfBrightness);
  });
});

/** Checks that a press in the centre of a control hits this control. */
function expectUncovered(control: Locator): void {
  expect(control.element()).toContainElement(elementAt(control.element()) as HTMLElement);
}
