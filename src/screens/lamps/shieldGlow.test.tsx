import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { registerWidgets } from '../widgets/widgetRegistry';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';
import { lampWidgets } from './lampWidgets';

// While an LED shield is on, the app draws a glow around its logo.

const ledShield = { productId: ProductIds.VANTERI_BLACK_SHIELD };

/** The glow is a blurred picture of the logo. The logo itself isn't a picture, but a drawing. */
const findGlows = () => document.querySelectorAll('img[src*=logo]');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the glow on the screen of a group with a lamp and an LED shield', () => {
  beforeEach(async () => {
    registerWidgets(lampWidgets); // the controls on the screen of a group
    home.addDevice('lamp', { status: 'off' });
    home.addDevice('shield', { status: 'on' }, ledShield);
    home.addGroup('Hall', ['lamp', 'shield']);
    const route = RoomRoute.DEVICE_GROUP_DETAILS;
    await showScreens(home, { Home: EmptyScreen, [route]: DeviceGroupDetailsScreen });
    navigate(route, { entityId: 'Hall' });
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

it('on a small phone, the glow of a shield covers the buttons for colours, but doesn’t block them', async () => {
  await setScreenSize({ width: 320, height: 844 });
  const shiningRed = { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 };
  const shield = home.addDevice('shield', shiningRed, ledShield);
  home.show(<LedShieldDualColorWidget entity={shield} />);
  await expect.poll(findGlows).toHaveLength(1);

  const colors = page.getByRole('button', { name: /°/ }).elements(); // such as "green, 113°, 93 %"
  const edgeOfGlow = findGlows()[0]!.getBoundingClientRect().left + 1;
  const colorsOutsideGlow = colors.filter((color) => {
    const { left, right } = color.getBoundingClientRect();
    return edgeOfGlow < left || edgeOfGlow > right;
  });
  const blockedColors = colors.filter((color) => {
    const { top, height } = color.getBoundingClientRect();
    return !color.contains(document.elementFromPoint(edgeOfGlow, top + height / 2));
  });

  expect(colors).toHaveLength(6);
  expect(colorsOutsideGlow.map(({ ariaLabel }) => ariaLabel)).toEqual([]);
  expect(blockedColors.map(({ ariaLabel }) => ariaLabel)).toEqual([]);
});
