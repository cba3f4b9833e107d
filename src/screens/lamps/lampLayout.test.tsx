import { beforeEach, expect, test } from 'vitest';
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

test('the picture of a shield’s glow doesn’t cover the buttons for colours on a small phone', async () => {
  await setScreenSize({ width: 320, height: window.innerHeight });
  const glowingRed = { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 };
  home.addDevice('shield', glowingRed, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);
  await expect.poll(() => document.querySelectorAll('img').length).toBeGreaterThan(0);

  const NAMED_AFTER_HUE = /°/; // such as "120°"
  const colorButtons = page.getByRole('button', { name: NAMED_AFTER_HUE }).elements();
  expect(colorButtons.length).toBeGreaterThan(4);
  // The glow is on the right, so it would cover the right half of a button first.
  const inRightHalf = { x: 0.75 };
  for (const button of colorButtons) expectPressable(button, inRightHalf);
});

test.each([
  ['lamp', { Widget: LampDualColorWidget, productId: ProductIds.E27_RGB }],
  ['shield', { Widget: LedShieldDualColorWidget, productId: ProductIds.VANTERI_BLACK_SHIELD }],
])(
  'the add button of a %s doesn’t overlap the brightness on a phone in landscape',
  async (id, { Widget, productId }) => {
    await setScreenSize({ width: 844, height: 470 });
    showControlsWithAddButton(id, { Widget, productId });

    const addButton = page.getByRole('button', { name: 'Add' });
    const brightness = page.getByRole('slider');
    for (const control of [addButton, brightness]) {
      await expect.element(control).toBeVisible();
      expectPressable(control.element());
    }
    const { bottom } = addButton.element().getBoundingClientRect();
    const { top } = brightness.element().getBoundingClientRect();
    expect(bottom).toBeLessThanOrEqual(top);
  },
);

function showControlsWithAddButton(
  id: string,
  { Widget, productId }: { Widget: typeof LampDualColorWidget; productId: string },
) {
  registerScreens({ [ModalRoute.ADD_EFFECT]: true }); // without this screen, there is no add button
  // The controls of a lamp that plays a scene open on the tab for scenes, which has the add button.
  const playingScene = { status: 'on', mode: 'cmd', active_scene: '103' };
  home.addDevice(id, playingScene, { productId });
  home.show(<Widget entity={home.store.getState().devices[id]!} />);
}

/**
 * Expects that nothing covers the control at this place, by default its middle. `x` is a share of the control's width.
 */
function expectPressable(control: Element, place?: { x: number }) {
  expect(control.contains(elementAt(control, place))).toBe(true);
}
