import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { LedShieldDualColorGroupWidget, LedShieldDualColorWidget } from './LedShieldDualColorWidget';

// While an LED shield is on, the app draws a glow around its logo.

const SHIELD = { productId: ProductIds.VANTERI_BLACK_SHIELD };
/** The glow is a blurred picture of the logo. The logo itself isn't a picture, but a drawing. */
const findGlows = () => document.querySelectorAll<HTMLElement>('img[src*=logo]');

/** Where the glow covers the buttons for colours, as a share of a button's width. */
const RIGHT_PART = { x: 0.9 };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

it('on a small phone, the glow of a shield covers buttons for colours, but doesn’t block them', async () => {
  await setScreenSize({ width: 320, height: 844 });
  const shield = home.addDevice('shield', { status: 'on' }, SHIELD);
  home.show(<LedShieldDualColorWidget entity={shield} />);
  await expect.poll(findGlows).toHaveLength(1);

  const colors = page.getByRole('button', { name: /°/ }).elements(); // such as "green, 113°, 93 %"
  const findBlocked = () => colors.filter((color) => !color.contains(elementAt(color, RIGHT_PART)));
  expect(findBlocked().map(({ ariaLabel }) => ariaLabel)).toEqual([]);

  // Prove that the glow covers some of the buttons, by letting it block them. If it covered none, the check above would
  // always succeed.
  findGlows()[0]!.style.pointerEvents = 'auto';
  expect(findBlocked()).not.toEqual([]);
});

describe('the glow in a group of a lamp and an LED shield', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'off' });
    home.addDevice('shield', { status: 'on' }, SHIELD);
    home.show(<LedShieldDualColorGroupWidget entity={home.addGroup('group', ['lamp', 'shield'])} />);
    await expect.poll(findGlows).toHaveLength(1);
  });

  it('disappears when the shield is switched off, even if the lamp is on', async () => {
    home.report('lamp', { status: 'on' });
    home.report('shield', { status: 'off' });

    await expect.poll(findGlows).toHaveLength(0);
  });

  it('disappears when the shield goes offline', async () => {
    home.setConnection('shield', { status: 'offline' });

    await expect.poll(findGlows).toHaveLength(0);
  });
});
