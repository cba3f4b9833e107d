import { beforeEach, describe, expect, it } from 'vitest';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { TabBarGradient } from './TabBarGradient';

describe('the colours behind the tabs, in a home with a red LED shield', () => {
  const productId = ProductIds.VANTERI_BLACK_SHIELD;
  const RED = '#ff0000';

  let home: TestControls;
  beforeEach(() => {
    home = openTestControls();
    const red = { status: 'on', mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
    home.addDevice('shield', red, { productId });
  });

  it.each([
    ['first', { index: 0, expected: [RED, 'white'] }],
    ['second', { index: 1, expected: ['white', RED] }],
  ])('are red at the %s tab if it is open, and white at the other one', async (_, { index, expected }) => {
    showTab(index);
    await expect.poll(colors).toEqual(expected);
  });

  it('turn white when the shield is switched off', async () => {
    showTab(0);
    await expect.poll(colors).toEqual([RED, 'white']);

    home.report('shield', { status: 'off' });
    await expect.poll(colors).toEqual(['white', 'white']);
  });

  it('are white if neither the app nor the cloud knows the shield’s product', async () => {
    home.store.dispatch(deviceConfigActions.addDeviceConfig({ productId, error: true })); // what the app stores then
    showTab(0);

    await expect.poll(colors).toEqual(['white', 'white']);
  });

  const showTab = (index: number) => home.show(<TabBarGradient index={index} style={{ height: 50 }} />);
  const colors = () => [...document.querySelectorAll('stop')].map((stop) => stop.getAttribute('stop-color'));
});
