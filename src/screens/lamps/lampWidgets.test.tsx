import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { effectActions } from '#/devices/effects/effectsSlice';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { LampDualColorWidget } from './LampDualColorWidget';

vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({}) }));

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

test('the tabs follow the lamp, and stay when the effect that it plays is removed', async () => {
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

test('white lamps and a shield share the switch alone', async () => {
  home.addDevice('white', {}, { productId: ProductIds.E27 });
  home.addDevice('shield', {}, { productId: ProductIds.VANTERI_BLACK_SHIELD });
  home.addGroup('Mixed', ['white', 'shield']);
  home.show(
    <TestScreens
      screens={{ Home: () => null, [RoomRoute.DEVICE_GROUP_DETAILS]: DeviceGroupDetailsScreen }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate(RoomRoute.DEVICE_GROUP_DETAILS, { entityId: 'Mixed' });
  await page.getByRole('switch', { name: 'Mixed' }).click();
  expect(home.takeSent().map(([to]) => to)).toEqual(['white', 'shield']);
  expect(document.getElementById('root')!.textContent).toBe('');
});
