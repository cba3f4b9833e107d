import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { registerWidgets } from '../widgets/widgetRegistry';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';
import { lampWidgets } from './lampWidgets';

// An LED shield is a light in the form of a logo. The app draws the logo, and a glow around it while the shield is on.

registerWidgets(lampWidgets);

const ledShield = { productId: ProductIds.VANTERI_BLACK_SHIELD };

/** Counts the glows. Each is a blurred picture of the logo. The logo itself is drawn without a picture. */
const countGlows = () => document.querySelectorAll('img[src*=logo]').length;

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the glow on the screen of a group with a lamp and an LED shield', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'off' });
    home.addDevice('shield', { status: 'on' }, ledShield);
    home.addGroup('Hall', ['lamp', 'shield']);
    const route = RoomRoute.DEVICE_GROUP_DETAILS;
    await showScreens(home, { Home: EmptyScreen, [route]: DeviceGroupDetailsScreen });
    navigate(route, { entityId: 'Hall' });
    await expect.poll(countGlows).toBe(1);
  });

  it('disappears when the shield is switched off, even if the lamp is on', async () => {
    home.report('lamp', { status: 'on' });
    home.report('shield', { status: 'off' });

    await expect.poll(countGlows).toBe(0);
  });

  it('disappears when the shield goes offline', async () => {
    home.setConnection('shield', { status: 'offline' });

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
    expect(button.contains(pressedElement), `${button.ariaLabel} can be pressed`).toBe(true);
  }
});
