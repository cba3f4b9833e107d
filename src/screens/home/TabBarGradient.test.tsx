import { beforeEach, expect, test, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { TabBarGradient } from './TabBarGradient';

vi.mock('#/communication/cloud/socket/socket');

const productId = ProductIds.VANTERI_BLACK_SHIELD;
const stops = () => [...document.querySelectorAll('stop')].map((stop) => stop.getAttribute('stop-color'));

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  const state = { status: 'on', mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
  home.addDevice('shield', state, { productId, onboardingComplete: true });
});

test.each([
  [0, ['#ff0000', 'white']],
  [1, ['white', '#ff0000']],
])('tab %d has the colour of the shield, fading towards the other tabs', async (index, colors) => {
  home.show(<TabBarGradient index={index} style={{ height: 50 }} />);
  await expect.poll(stops).toEqual(colors);
  home.report('shield', { status: 'off' });
  await expect.poll(stops).toEqual(['white', 'white']);
});

test('the tabs still work with a shield of an unknown product', async () => {
  home.store.dispatch(deviceConfigActions.resetDeviceConfigs());
  home.store.dispatch(deviceConfigActions.addDeviceConfig({ productId, error: true }));
  home.show(<TabBarGradient index={0} style={{ height: 50 }} />);
  await expect.poll(stops).toEqual(['white', 'white']);
});
