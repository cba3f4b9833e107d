import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';

// While an LED shield is on, the app draws a glow around its logo. `lampGroup.test.tsx` tests when the glow disappears.

it('on a small phone, the glow of a shield covers the buttons for colours, but doesn’t block them', async () => {
  await setScreenSize({ width: 320, height: 844 });
  const home = openTestControls();
  const shiningRed = { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 };
  const shield = home.addDevice('shield', shiningRed, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  home.show(<LedShieldDualColorWidget entity={shield} />);
  const findGlows = () => document.querySelectorAll('img[src*=logo]'); // The logo itself is a drawing.
  await expect.poll(findGlows).toHaveLength(1);

  const startOfGlow = findGlows()[0]!.getBoundingClientRect().left;
  const colors = page.getByRole('button', { name: /°/ }).elements(); // such as "green, 113°, 93 %"
  const coveredColors = colors.filter((color) => color.getBoundingClientRect().right > startOfGlow + 1);
  const blockedColors = colors.filter((color) => !color.contains(elementAt(color, { x: 0.99 }))); // at its right edge

  expect(colors).toHaveLength(6);
  expect(coveredColors).toHaveLength(6);
  expect(blockedColors.map(({ ariaLabel }) => ariaLabel)).toEqual([]);
});
