import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';

const ledShield = { productId: ProductIds.VANTERI_BLACK_SHIELD };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

it.each([
  ['a lamp', { productId: ProductIds.E27_RGB, Controls: LampDualColorWidget }],
  ['an LED shield', { ...ledShield, Controls: LedShieldDualColorWidget }],
])('in landscape, the button "Add" is above the brightness of %s', async (_, { productId, Controls }) => {
  await setScreenSize({ width: 844, height: 470 });
  registerScreens({ [ModalRoute.ADD_EFFECT]: true });
  // "Add" creates a scene. It is on the tab for scenes, which is open while the lamp is playing a scene.
  home.addDevice('lamp', { status: 'on', mode: 'cmd', active_scene: '103' }, { productId });

  home.show(<Controls entity={home.store.getState().devices.lamp!} />);

  const addButton = page.getByRole('button', { name: 'Add' });
  const brightness = page.getByRole('slider');
  for (const control of [addButton, brightness]) {
    await expect.element(control).toBeVisible();
    const pressedElement = elementAt(control.element());
    expect(control.element().contains(pressedElement)).toBe(true); // no other element covers it
  }
  const { bottom } = addButton.element().getBoundingClientRect();
  expect(bottom).toBeLessThanOrEqual(brightness.element().getBoundingClientRect().top);
});

// An LED shield is a light in the form of a logo. While it is on, the app draws a glow around its logo.
it('users of small phones can press the buttons for colours, although the glow covers their right half', async () => {
  await setScreenSize({ width: 320, height: window.innerHeight });
  home.addDevice('shield', { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 }, ledShield);
  home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);
  await expect.poll(() => document.querySelectorAll('img[src*=logo]')).toHaveLength(1); // the glow

  const colorButtons = page.getByRole('button', { name: /°/ }).elements(); // such as "Green, 120°, 100 %"
  expect(colorButtons.length).toBeGreaterThan(4);
  for (const button of colorButtons) {
    const pressedElement = elementAt(button, { x: 0.75 }); // in the middle of the right half
    expect(button.contains(pressedElement)).toBe(true);
  }
});
