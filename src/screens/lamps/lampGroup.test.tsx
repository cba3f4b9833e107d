import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { takeRequests } from '../testing/requests';
import { registerWidgets } from '../widgets/widgetRegistry';
import { lampWidgets } from './lampWidgets';

registerWidgets(lampWidgets);

/** A picture frame with coloured LEDs. */
const ledShield = { productId: ProductIds.VANTERI_BLACK_SHIELD };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the screen of a group', () => {
  it('offers only a power switch if its lights have nothing else in common', async () => {
    home.addDevice('white lamp', { status: 'off' }, { productId: ProductIds.E27 }); // can't show colours
    home.addDevice('shield', { status: 'off' }, ledShield); // can't show white
    await openGroup('Mixed', ['white lamp', 'shield']);

    await page.getByRole('switch', { name: 'Mixed' }).click();

    expect(takeRequests(home)).toMatchObject([
      { to: 'white lamp', status: 'on' },
      { to: 'shield', status: 'on' },
    ]);
    await expect.element(page.getByRole('slider').or(page.getByRole('tab')).first()).not.toBeInTheDocument();
    // Other kinds of controls would add texts.
    const allTextsOnScreen = document.getElementById('root')!.textContent;
    expect(allTextsOnScreen).toBe('Mixed'); // the label of the switch
  });

  // The vacuum has no light, so the group must offer the same whites as the vintage lamp alone.
  describe('with a vintage lamp and a vacuum', () => {
    beforeEach(async () => {
      home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
      home.addDevice('vintage lamp', { mode: 'cct' }, { productId: ProductIds.G95 });
      await openGroup('Study', ['vacuum', 'vintage lamp']);
    });

    it('offers whites from 2000 kelvin, not from 2700 like other lamps', async () => {
      const whites = page.getByRole('slider', { name: 'Whites' });
      await expect.element(whites).toHaveAttribute('aria-valuemin', '2000');
    });

    it('offers the preset "Warm", which only vintage lamps have', async () => {
      await page.getByRole('button', { name: 'switch view' }).click(); // from the slider to the presets

      await expect.element(page.getByRole('button', { name: 'Warm' })).toBeVisible();
    });
  });

  it('has no tabs while its only lamp is offline', async () => {
    home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
    home.addDevice('lamp', {});
    await openGroup('Study', ['vacuum', 'lamp']);
    await expect.element(page.getByRole('tab').first()).toBeVisible();

    home.connect('lamp', { status: 'offline' });

    await expect.element(page.getByRole('tab').first()).not.toBeInTheDocument();
  });

  it('shows a glowing logo only while its shield is on and within reach', async () => {
    const logos = () => document.querySelectorAll('img[src*=logo]');
    home.addDevice('lamp', { status: 'off' });
    home.addDevice('shield', { status: 'on' }, ledShield);
    await openGroup('Hall', ['lamp', 'shield']);
    await expect.poll(logos).toHaveLength(1);

    home.report('lamp', { status: 'on' });
    home.report('shield', { status: 'off' });
    await expect.poll(logos).toHaveLength(0); // although the lamp is on

    home.report('shield', { status: 'on' });
    await expect.poll(logos).toHaveLength(1);

    home.connect('shield', { status: 'offline' });
    await expect.poll(logos).toHaveLength(0);
  });

  async function openGroup(entityId: string, localDeviceIds: readonly string[]) {
    home.addGroup(entityId, localDeviceIds);
    home.show(
      <TestScreens
        screens={{ Home: () => null, [RoomRoute.DEVICE_GROUP_DETAILS]: DeviceGroupDetailsScreen }}
      />,
    );
    await expect.poll(() => navigationRef.isReady()).toBe(true);
    navigate(RoomRoute.DEVICE_GROUP_DETAILS, { entityId });
  }
});
