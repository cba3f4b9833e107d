import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { effectActions } from '#/devices/effects/effectsSlice';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { registerWidgets } from '../widgets/widgetRegistry';
import { LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorWidget } from './LedShieldDualColorWidget';
import { lampWidgets } from './lampWidgets';

vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({}) }));
registerWidgets(lampWidgets);

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

test('the open tab follows the lamp, and stays when the running effect is deleted', async () => {
  home.addDevice('lamp', { mode: 'cmd', active_scene: '103' });
  home.show(<LampDualColorWidget entity={home.store.getState().devices.lamp!} />);
  const isOpen = (name: string) =>
    expect.element(page.getByRole('tab', { name })).toHaveAttribute('aria-selected', 'true');
  await isOpen('Effects');
  home.store.dispatch(effectActions.deleteEffect(103));
  await expect.element(page.getByRole('button', { name: 'Night Light' })).not.toBeInTheDocument();
  await isOpen('Effects');
  home.report('lamp', { active_scene: '77' }); // an effect that this account never had
  await isOpen('Color');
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

test('white lamps and a shield have only the power switch in common', async () => {
  home.addDevice('white', {}, { productId: ProductIds.E27 });
  home.addDevice('shield', {}, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  await openGroup('Mixed', ['white', 'shield']);
  await page.getByRole('switch', { name: 'Mixed' }).click();
  expect(home.takeSent().map(([to]) => to)).toEqual(['white', 'shield']);
  expect(document.getElementById('root')!.textContent).toBe('Mixed');
});

test('a lamp grouped with a vacuum keeps all its whites, and has no controls while it is offline', async () => {
  home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
  home.addDevice('globe', { mode: 'cct' }, { productId: ProductIds.G95 });
  await openGroup('Study', ['vacuum', 'globe']);
  const whites = page.getByRole('slider', { name: 'Whites' });
  await expect.element(whites).toHaveAttribute('aria-valuemin', '2000');
  await page.getByRole('button', { name: 'switch view' }).click();
  await expect.element(page.getByRole('button', { name: 'Warm' })).toBeVisible();
  home.connect('globe', { status: 'offline' });
  await expect.element(page.getByRole('tab').first()).not.toBeInTheDocument();
});

test('the logo on the screen of several lights is lit only while their shield is on', async () => {
  home.addDevice('lamp', { status: 'off' });
  home.addDevice('shield', { status: 'on' }, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  await openGroup('Hall', ['lamp', 'shield']);
  const glow = () => document.querySelectorAll('img[src*=logo]').length;
  await expect.poll(glow).toBe(1);
  home.report('lamp', { status: 'on' });
  home.report('shield', { status: 'off' });
  await expect.poll(glow).toBe(0);
  home.report('shield', { status: 'on' });
  await expect.poll(glow).toBe(1);
  home.connect('shield', { status: 'offline' });
  await expect.poll(glow).toBe(0);
});

test('the glow of a shield does not block presses on the colours next to it, even on a narrow phone', async () => {
  const { innerWidth, innerHeight } = window;
  await page.viewport(320, innerHeight);
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  home.addDevice(
    'shield',
    { status: 'on', mode: 'color', red: 255, green: 0, blue: 0 },
    { productId: ProductIds.VANTERI_BLACK_SHIELD },
  );
  home.show(<LedShieldDualColorWidget entity={home.store.getState().devices.shield!} />);
  await expect.poll(() => document.querySelectorAll('img').length).toBeGreaterThan(0);
  const colors = page.getByRole('button', { name: /°/ }).elements();
  expect(colors.length).toBeGreaterThan(4);
  for (const color of colors) {
    const { left, top, width, height } = color.getBoundingClientRect();
    expect(color.contains(document.elementFromPoint(left + 0.75 * width, top + height / 2))).toBe(true);
  }
});

test.each([
  ['lamp', ProductIds.E27_RGB, LampDualColorWidget],
  ['shield', ProductIds.VANTERI_BLACK_SHIELD, LedShieldDualColorWidget],
])(
  'in landscape, nothing covers the add button of a %s, nor the brightness slider below it',
  async (...row) => {
    const [id, productId, Widget] = row;
    const { innerWidth, innerHeight } = window;
    await page.viewport(844, 470);
    onTestFinished(() => page.viewport(innerWidth, innerHeight));
    registerScreens({ [ModalRoute.ADD_EFFECT]: true });
    home.addDevice(id, { status: 'on', mode: 'cmd', active_scene: '103' }, { productId });
    home.show(<Widget entity={home.store.getState().devices[id]!} />);
    const [addButton, brightness] = [page.getByRole('button', { name: 'Add' }), page.getByRole('slider')];
    for (const control of [addButton, brightness]) {
      await expect.element(control).toBeVisible();
      const { left, top, width, height } = control.element().getBoundingClientRect();
      expect(control.element().contains(document.elementFromPoint(left + width / 2, top + height / 2))).toBe(
        true,
      );
    }
    const { bottom } = addButton.element().getBoundingClientRect();
    expect(bottom).toBeLessThanOrEqual(brightness.element().getBoundingClientRect().top);
  },
);
