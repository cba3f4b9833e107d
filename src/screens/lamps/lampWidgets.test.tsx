import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { effectActions } from '#/devices/effects/effectsSlice';
import { elementAt } from '#/ui/testing/elementAt';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { takeRequests } from '../testing/requests';
import { registerWidgets } from '../widgets/widgetRegistry';
import { LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';
import { lampWidgets } from './lampWidgets';

registerWidgets(lampWidgets);

const NIGHT_LIGHT = 103;
/** "cmd" is the mode of a lamp that plays an effect. */
const playingNightLight = { status: 'on', mode: 'cmd', active_scene: `${NIGHT_LIGHT}` };
/** A picture frame with coloured LEDs, which can't show white. */
const ledShield = { productId: ProductIds.VANTERI_BLACK_SHIELD };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the tabs of a lamp', () => {
  const tab = (name: string) => page.getByRole('tab', { name });
  beforeEach(async () => {
    home.addDevice('lamp', playingNightLight);
    home.show(<LampDualColorWidget entity={home.store.getState().devices.lamp!} />);
    await expect.element(tab('Effects')).toHaveAttribute('aria-selected', 'true');
  });

  it('stay on the effects when the running effect is deleted', async () => {
    // Waits until the page is drawn, so that a wrong change of the tab would be visible.
    await changeAndDraw(() => home.store.dispatch(effectActions.deleteEffect(NIGHT_LIGHT)));

    await expect.element(page.getByRole('button', { name: 'Night Light' })).not.toBeInTheDocument();
    await expect.element(tab('Effects')).toHaveAttribute('aria-selected', 'true');
  });

  it('change to the colours when the lamp plays an effect of another account', async () => {
    const EFFECT_OF_OTHER_ACCOUNT = '77'; // isn't in the list of effects, so the tab couldn't show that it is playing

    home.report('lamp', { active_scene: EFFECT_OF_OTHER_ACCOUNT });

    await expect.element(tab('Color')).toHaveAttribute('aria-selected', 'true');
  });
});

describe('the screen of a group', () => {
  it('has only a power switch if a white lamp is grouped with a shield, which can’t show white', async () => {
    home.addDevice('white lamp', {}, { productId: ProductIds.E27 });
    home.addDevice('shield', {}, ledShield);
    await openGroup('Mixed', ['white lamp', 'shield']);

    await page.getByRole('switch', { name: 'Mixed' }).click();

    expect(takeRequests(home)).toMatchObject([{ to: 'white lamp' }, { to: 'shield' }]);
    const labelsOfControls = document.getElementById('root')!.textContent;
    expect(labelsOfControls).toBe('Mixed'); // only that of the switch
  });

  it('has all whites of a vintage lamp, even if there is a vacuum in the group', async () => {
    home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
    home.addDevice('vintage lamp', { mode: 'cct' }, { productId: ProductIds.G95 });
    await openGroup('Study', ['vacuum', 'vintage lamp']);

    const whites = page.getByRole('slider', { name: 'Whites' });
    await expect.element(whites).toHaveAttribute('aria-valuemin', '2000'); // kelvin; other lamps start at 2700
    await page.getByRole('button', { name: 'switch view' }).click();
    await expect.element(page.getByRole('button', { name: 'Warm' })).toBeVisible();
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
    await expect.poll(logos).toHaveLength(0);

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

describe('on a small screen', () => {
  it('all colours of a shield can be pressed, although its glow is next to them', async () => {
    await setScreenSize({ width: 320, height: window.innerHeight });
    const red = { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 };
    home.addDevice('shield', red, ledShield);
    home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);
    await expect.poll(() => document.querySelectorAll('img').length).toBeGreaterThan(0);

    const colors = page.getByRole('button', { name: /°/ }).elements(); // they are named after their hue
    expect(colors.length).toBeGreaterThan(4);
    const towardsGlow = { x: 0.75 }; // between the middle of a colour and its right edge
    for (const color of colors) expectPressable(color, towardsGlow);
  });

  it.each([
    ['lamp', { Widget: LampDualColorWidget, productId: ProductIds.E27_RGB }],
    ['shield', { Widget: LedShieldDualColorWidget, productId: ProductIds.VANTERI_BLACK_SHIELD }],
  ])(
    'the add button of a %s is above the brightness in landscape, and both can be pressed',
    async (id, { Widget, productId }) => {
      await setScreenSize({ width: 844, height: 470 });
      registerScreens({ [ModalRoute.ADD_EFFECT]: true });
      home.addDevice(id, playingNightLight, { productId });
      home.show(<Widget entity={home.store.getState().devices[id]!} />);

      const addButton = page.getByRole('button', { name: 'Add' });
      const brightness = page.getByRole('slider');
      for (const control of [addButton, brightness]) {
        await expect.element(control).toBeVisible();
        expectPressable(control.element());
      }
      const { bottom } = addButton.element().getBoundingClientRect();
      expect(bottom).toBeLessThanOrEqual(brightness.element().getBoundingClientRect().top);
    },
  );

  /** Expects that a press at this place, by default in the middle of the control, reaches the control. */
  function expectPressable(control: Element, place?: { x: number }) {
    expect(control.contains(elementAt(control, place))).toBe(true);
  }
});
