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

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

it.each([
  ['a lamp', { productId: ProductIds.E27_RGB, Controls: LampDualColorWidget }],
  ['an LED shield', { productId: ProductIds.VANTERI_BLACK_SHIELD, Controls: LedShieldDualColorWidget }],
])('in landscape, the button "Add" is above the brightness of %s', async (_, { productId, Controls }) => {
  await setScreenSize({ width: 844, height: 470 });
  registerScreens({ [ModalRoute.ADD_EFFECT]: true });
  // "Add" creates a scene. It is on the tab for scenes, which is open while the lamp is playing a scene.
  home.addDevice('lamp', { status: 'on', mode: 'cmd', active_scene: '103' }, { productId });

  home.show(<Controls entity={home.store.getState().devices.lamp!} />);

  const addButton = page.getByRole('button', { name: 'Add' });
  const brightness = page.getByRole('slider');
  for (const [name, control] of Object.entries({ addButton, brightness })) {
    await expect.element(control).toBeVisible();
    const pressedElement = elementAt(control.element());
    expect(control.element().contains(pressedElement), `${name} is not covered`).toBe(true);
  }
  const { bottom } = addButton.element().getBoundingClientRect();
  expect(bottom).toBeLessThanOrEqual(brightness.element().getBoundingClientRect().top);
});
