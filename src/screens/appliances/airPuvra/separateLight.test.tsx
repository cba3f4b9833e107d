import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';

vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({}) }));

test('the colours of a separate light are in two columns, also inside its card', async () => {
  const home = openTestControls();
  const reminders = { airPuvraOperationGuide: { id: 'airPuvraOperationGuide', checked: true } };
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA, reminders });
  home.show(
    <View style={{ width: window.innerWidth - TILE_SPACING }}>
      <AirPuvraAllControlWidget
        entity={home.store.getState().devices.purifier!}
        deviceType={DeviceTypes.LIGHT}
      />
    </View>,
  );
  await page.getByRole('button', { name: 'switch view' }).click();
  const topOf = (name: string) =>
    page.getByRole('button', { name, exact: true }).element().getBoundingClientRect().top;
  await expect.element(page.getByRole('button', { name: 'Crimson' })).toBeVisible();
  expect(topOf('Crimson')).toBe(topOf('Red'));
});
