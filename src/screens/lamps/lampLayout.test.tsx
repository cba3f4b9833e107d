import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';

const lamp = createColourLamp('lamp');
const shield = { localDeviceId: 'shield', productId: ProductIds.VANTERI_BLACK_SHIELD };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('on a phone in landscape, the button for a new scene', () => {
  const addButton = page.getByRole('button', { name: 'Add' });
  const brightness = page.getByRole('slider');

  beforeEach(async () => {
    await setScreenSize({ width: 844, height: 470 }); // just high enough to show everything without scrolling
    registerScreens({ [ModalRoute.ADD_EFFECT]: true }); // The button is missing if the app lacks the screen that it opens.
  });

  it.each([
    ['a lamp', { device: lamp, Controls: LampDualColorWidget }],
    ['an LED shield', { device: shield, Controls: LedShieldDualColorWidget }],
  ])('is above the brightness of %s, and neither covers the other', async (_, { device, Controls }) => {
    // The button is on the tab for scenes, which is open while the light is playing a scene.
    const playingScene = { status: 'on', mode: 'cmd', active_scene: '103' };
    home.addDevice(device.localDeviceId, playingScene, device);

    home.show(<Controls entity={device} />);

    await expect.element(addButton).toBeVisible();
    await expect.element(brightness).toBeVisible();
    for (const control of [addButton.element(), brightness.element()])
      expect(control).toContainElement(elementAt(control) as HTMLElement); // it isn't covered
    const endOfButton = addButton.element().getBoundingClientRect().bottom;
    const startOfBrightness = brightness.element().getBoundingClientRect().top;
    expect(endOfButton).toBeLessThanOrEqual(startOfBrightness);
  });
});

// The app draws a glow around the logo of a shield that is on.
it('on a small phone, the glow of a shield doesn’t block the buttons for colours, whose right half it covers', async () => {
  await setScreenSize({ width: 320, height: 844 });
  home.addDevice('shield', { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 }, shield);
  home.show(<LedShieldDualColorWidget entity={shield} />);
  await expect.poll(() => document.querySelectorAll('img[src*=logo]')).toHaveLength(1); // the glow

  const buttons = page.getByRole('button').elements();
  const middleOfRightHalf = { x: 0.75 };
  const blockedButtons = buttons.filter((button) => !button.contains(elementAt(button, middleOfRightHalf)));

  expect(buttons).toHaveLength(7); // six colours, and the button for the other view
  expect(blockedButtons.map(({ ariaLabel }) => ariaLabel)).toEqual([]);
});
