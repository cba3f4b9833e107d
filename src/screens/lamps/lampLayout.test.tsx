import { beforeEach, describe, expect, it } from 'vitest';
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

it('the picture to the right of a shield’s colours doesn’t cover them on a small phone', async () => {
  await setScreenSize({ width: 320, height: window.innerHeight });
  const glowingRed = { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 };
  home.addDevice('shield', glowingRed, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);
  await expect.poll(() => document.querySelector('img')).not.toBeNull();

  const colorButtons = page.getByRole('button', { name: /°/ }).elements(); // such as "Green, 120°, 100 %"
  expect(colorButtons.length).toBeGreaterThan(4);
  const middleOfRightHalf = { x: 0.75, y: 0.5 };
  for (const button of colorButtons) {
    const elementOnTop = elementAt(button, middleOfRightHalf);
    expect(button.contains(elementOnTop)).toBe(true);
  }
});

describe('on a phone in landscape, the add button is above the brightness', () => {
  // The button is on the tab for scenes, which opens first while a scene is playing.
  const playingScene = { status: 'on', mode: 'cmd', active_scene: '103' };
  beforeEach(async () => {
    await setScreenSize({ width: 844, height: 470 });
    registerScreens({ [ModalRoute.ADD_EFFECT]: true });
  });

  it('for a lamp', async () => {
    home.addDevice('lamp', playingScene, { productId: ProductIds.E27_RGB });
    home.show(<LampDualColorWidget entity={home.store.getState().devices.lamp!} />);

    await expectAddButtonAboveBrightness();
  });

  it('for a shield', async () => {
    home.addDevice('shield', playingScene, { productId: ProductIds.VANTERI_BLACK_SHIELD });
    home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);

    await expectAddButtonAboveBrightness();
  });

  /** Also expects that nothing else covers the two. */
  async function expectAddButtonAboveBrightness() {
    const addButton = page.getByRole('button', { name: 'Add' });
    const brightness = page.getByRole('slider');
    for (const control of [addButton, brightness]) {
      await expect.element(control).toBeVisible();
      const elementOnTop = elementAt(control.element());
      expect(control.element().contains(elementOnTop)).toBe(true);
    }
    const { bottom } = addButton.element().getBoundingClientRect();
    const { top } = brightness.element().getBoundingClientRect();
    expect(bottom).toBeLessThanOrEqual(top);
  }
});
