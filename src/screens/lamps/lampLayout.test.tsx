import { beforeEach, describe, expect, it } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';

describe('on a phone in landscape, the button "Add" is above the slider for the brightness', () => {
  // "Add" creates a scene. It is on the tab for scenes, which is open while the lamp is playing a scene.
  const playingScene = { status: 'on', mode: 'cmd', active_scene: '103' };
  let home: ReturnType<typeof openTestControls>;
  beforeEach(async () => {
    await setScreenSize({ width: 844, height: 470 });
    registerScreens({ [ModalRoute.ADD_EFFECT]: true });
    home = openTestControls();
  });

  it('on the screen of a lamp', async () => {
    home.addDevice('lamp', playingScene, { productId: ProductIds.E27_RGB });

    home.show(<LampDualColorWidget entity={home.store.getState().devices.lamp!} />);

    await expectAddButtonAboveBrightness();
  });

  it('on the screen of an LED shield', async () => {
    home.addDevice('shield', playingScene, { productId: ProductIds.VANTERI_BLACK_SHIELD });

    home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);

    await expectAddButtonAboveBrightness();
  });

  async function expectAddButtonAboveBrightness() {
    const addButton = page.getByRole('button', { name: 'Add' });
    const brightness = page.getByRole('slider');
    await expectPressable(addButton);
    await expectPressable(brightness);
    const { bottom } = addButton.element().getBoundingClientRect();
    const { top } = brightness.element().getBoundingClientRect();
    expect(bottom).toBeLessThanOrEqual(top);
  }

  /** Expects that no other element covers the centre of a control. */
  async function expectPressable(control: Locator) {
    await expect.element(control).toBeVisible();
    const pressedElement = elementAt(control.element());
    expect(control.element().contains(pressedElement)).toBe(true);
  }
});
