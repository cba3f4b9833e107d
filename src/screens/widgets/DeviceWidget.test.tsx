import { Text } from 'react-native';
import { useSelector } from 'react-redux';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { DeviceSettingsRoute, RoomRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { getDeviceById } from '#/devices/devicesSlice';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import { Button } from '#/ui/Button';
import { DeviceDetailsScreen } from '../detail/DeviceDetailsScreen';
import { LightSettingsScreen } from '../deviceSettings/LightSettingsScreen';
import { DeviceWidget } from './DeviceWidget';
import { getDetailWidgets } from './getDetailWidgets';
import { AirPuvraWidgetId, LampBrightnessWidgetId, LampWidgetId, LedShieldWidgetId } from './widgetIds';
import type { Entity } from './widgetProps';
import { registerWidgets, type Widget } from './widgetRegistry';

vi.mock('#/communication/cloud/socket/socket');

const named = (name: string): Widget => ({
  device: () => <Text>{name}</Text>,
  group: ({ deviceConfig }) => <Text>{`${name} of several${deviceConfig ? '' : ', no product'}`}</Text>,
});
registerWidgets({
  [LampWidgetId]: named('lamp'),
  [LampBrightnessWidgetId]: named('brightness'),
  [LedShieldWidgetId]: named('shield'),
  [AirPuvraWidgetId]: named('purifier'),
});

const { E27, ZR2, AIR_PUVRA, PET_WATER_FOUNTAIN, VANTERI_BLACK_SHIELD } = ProductIds;
const { DEVICE_DETAILS } = RoomRoute;
const { LIGHT_SETTINGS } = DeviceSettingsRoute;
const BROKEN = '@tovra.broken';
const device = (productId: string): Entity => ({ localDeviceId: 'd', productId, name: 'Desk' });
const several = (type: 'room' | 'group', ...products: string[]) =>
  ({
    id: 'id',
    name: 'Desk',
    icon: '',
    type,
    devices: products.map((productId, index) => ({ localDeviceId: String(index), productId })),
  }) as Entity;
const ERROR = 'Error while loading the configDevice: Desk';

test.each<[what: string, entity: Entity, shown: string, refProductId?: string]>([
  ['a lamp', device(E27), 'lamp'],
  ['a device shown as another product', device(E27), 'shield', VANTERI_BLACK_SHIELD],
  ['a product without a known widget', device(PET_WATER_FOUNTAIN), ERROR],
  ['a product without a configuration', device(BROKEN), ERROR],
  ['a product that is not loaded yet', device('@tovra.new'), ''],
  ['a device without a product id', device(''), ERROR],
  ['a room without lights', several('room', ZR2, AIR_PUVRA), 'lamp of several, no product'],
  ['an empty room', several('room'), 'lamp of several, no product'],
  ['a room with a light after a vacuum', several('room', ZR2, VANTERI_BLACK_SHIELD), 'shield of several'],
  ['a group of purifiers', several('group', AIR_PUVRA, ZR2), 'purifier of several'],
  ['an empty group', several('group'), ''],
])('renders the widget for %s', async (_what, entity, shown, refProductId) => {
  const { store, show } = openTestControls();
  for (const id of [E27, ZR2, AIR_PUVRA, PET_WATER_FOUNTAIN, VANTERI_BLACK_SHIELD])
    store.dispatch(deviceConfigActions.addDeviceConfig(getLocalConfigByProductId(id)!));
  store.dispatch(deviceConfigActions.addDeviceConfig({ productId: BROKEN, error: true }));
  show(
    <>
      <Text>drawn </Text>
      <DeviceWidget entity={entity} refProductId={refProductId} />
    </>,
  );
  await expect.element(page.getByText('drawn')).toBeVisible();
  expect(document.getElementById('root')!.textContent).toBe(`drawn ${shown}`);
});

const known = getLocalConfigByProductId(E27)!;
const TILE = 'a tile alone';
registerWidgets({
  [TILE]: {
    device: ({ entity, navigateToDetails }) => (
      <Button text={entity.name} onPress={() => navigateToDetails?.()} />
    ),
  },
});
const OnlyDevice = () => <DeviceWidget entity={useSelector(getDeviceById('d'))!} />;

test.each([
  ['controls', { ...known, widgets: [{ widget: TILE, category: 'homescreen' }] }],
  ['a tile', getLocalConfigByProductId(PET_WATER_FOUNTAIN)!],
  ['a configuration', { productId: BROKEN, error: true } as const],
])('a device without %s in the app can be renamed and removed', async (_what, config) => {
  registerScreens({ [DEVICE_DETAILS]: true, [LIGHT_SETTINGS]: true });
  const { store, addDevice, show } = openTestControls();
  addDevice('d', {}, { productId: config.productId, name: 'Desk' });
  store.dispatch(deviceConfigActions.addDeviceConfig(config));
  show(
    <TestScreens
      screens={{
        Home: OnlyDevice,
        [DEVICE_DETAILS]: DeviceDetailsScreen,
        [LIGHT_SETTINGS]: LightSettingsScreen,
      }}
    />,
  );
  await page.getByRole('button', { name: 'Desk' }).click();
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveValue('Desk');
  await page.getByRole('button', { name: 'settings' }).click();
  await expect.element(page.getByRole('button', { name: 'Remove device' })).toBeVisible();
});

test.each([
  [[LampBrightnessWidgetId, '@pmr/widget/drinu-q7'], 'brightness'],
  [['@pmr/widget/drinu-q7'], ERROR],
])('skips unknown detail widgets, and shows an error if there are no others: %j', async (ids, shown) => {
  const widgetConfigs = [
    { widget: LampWidgetId, category: 'homescreen' },
    ...ids.map((widget) => ({ widget, category: 'detailscreen' })),
  ];
  openTestControls().show(getDetailWidgets({ entity: device(E27), widgetConfigs }));
  await expect.poll(() => document.getElementById('root')!.textContent).toBe(shown);
});
