import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';
import { openGroup } from './testing/openGroup';

// An LED shield is a light in the form of a logo. The app draws the logo, and a glow around it while the shield is on.
const ledShield = { productId: ProductIds.VANTERI_BLACK_SHIELD };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the glow on the screen of a group with a lamp and an LED shield', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'off' });
    home.addDevice('shield', { status: 'on' }, ledShield);
    await openGroup(home, 'Hall', ['lamp', 'shield']);
    await expect.poll(countGlows).toBe(1);
  });

  it('disappears when the shield is switched off, even if the lamp is on', async () => {
    home.report('lamp', { status: 'on' });
    home.report('shield', { status: 'off' });

    await expect.poll(countGlows).toBe(0);
  });

  it('disappears when the shield goes offline', async () => {
    home.setConnectionStatus('shield', 'offline');

    await expect.poll(countGlows).toBe(0);
  });
});

it('users of small phones can press the buttons for colours, although the glow covers their right half', async () => {
  await setScreenSize({ width: 320, height: window.innerHeight });
  home.addDevice('shield', { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 }, ledShield);
  home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);
  await expect.poll(countGlows).toBe(1);

  const colorButtons = page.getByRole('button', { name: /°/ }).elements(); // such as "Green, 120°, 100 %"
  expect(colorButtons.length).toBeGreaterThan(4);
  for (const button of colorButtons) {
    const pressedElement = elementAt(button, { x: 0.75 }); // in the middle of the right half
    expect(button.contains(pressedElement)).toBe(true);
  }
});

/** Counts the glows. Each is a blurred picture of the logo. The logo itself is drawn without a picture. */
function countGlows() {
  return document.querySelectorAll('img[src*=logo]').length;
}
