import { Text } from 'react-native';
import { useSelector } from 'react-redux';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { DeviceSettingsRoute, RoomRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import type { Room } from '#/devices/roomsSlice';
import { Button } from '#/ui/Button';
import { DeviceDetailsScreen } from '../detail/DeviceDetailsScreen';
import { LightSettingsScreen } from '../deviceSettings/LightSettingsScreen';
import { DeviceWidget } from './DeviceWidget';
import { getDetailWidgets } from './getDetailWidgets';
import { AirPuvraWidgetId, LampBrightnessWidgetId, LampWidgetId, LedShieldWidgetId } from './widgetIds';
import type { Entity } from './widgetProps';
import { registerWidgets, type Widget } from './widgetRegistry';

const { E27, ZR2, AIR_PUVRA, PET_WATER_FOUNTAIN, VANTERI_BLACK_SHIELD } = ProductIds;
const productWithoutConfiguration = '@tovra.broken';
const productNotLoadedYet = '@tovra.new';

registerWidgets({
  [LampWidgetId]: createWidget('lamp'),
  [LampBrightnessWidgetId]: createWidget('brightness'),
  [LedShieldWidgetId]: createWidget('shield'),
  [AirPuvraWidgetId]: createWidget('purifier'),
});

const ERROR = 'Error while loading the configDevice: Desk';

describe('a tile', () => {
  it.each<[string, { entity: Entity; refProductId?: string; text: string }]>([
    ['a lamp', { entity: device(E27), text: 'lamp' }],
    [
      'a device that is shown as another product',
      { entity: device(E27), refProductId: VANTERI_BLACK_SHIELD, text: 'shield' },
    ],
    ['a product without a known widget', { entity: device(PET_WATER_FOUNTAIN), text: ERROR }],
    ['a product without a configuration', { entity: device(productWithoutConfiguration), text: ERROR }],
    ['a product that is not loaded yet', { entity: device(productNotLoadedYet), text: '' }],
    ['a device without a product id', { entity: device(''), text: ERROR }],
    ['a room without lights', { entity: room(ZR2, AIR_PUVRA), text: 'group of lamps, without a product' }],
    ['an empty room', { entity: room(), text: 'group of lamps, without a product' }],
    [
      'a room with a vacuum and a shield',
      { entity: room(ZR2, VANTERI_BLACK_SHIELD), text: 'group of shields' },
    ],
    ['a group of a purifier and a vacuum', { entity: group(AIR_PUVRA, ZR2), text: 'group of purifiers' }],
    ['an empty group', { entity: group(), text: '' }],
  ])('of %s shows the right widget', async (_, { entity, refProductId, text }) => {
    const { store, show } = openTestControls();
    for (const productId of [E27, ZR2, AIR_PUVRA, PET_WATER_FOUNTAIN, VANTERI_BLACK_SHIELD]) {
      store.dispatch(deviceConfigActions.addDeviceConfig(getLocalConfigByProductId(productId)!));
    }
    store.dispatch(
      deviceConfigActions.addDeviceConfig({ productId: productWithoutConfiguration, error: true }),
    );

    show(
      <>
        <Text>The tile shows: </Text>
        <DeviceWidget entity={entity} refProductId={refProductId} />
      </>,
    );

    await expect.element(page.getByText('The tile shows:')).toBeVisible();
    expect(document.getElementById('root')!.textContent).toBe(`The tile shows: ${text}`);
  });
});

describe('a device for which the app has', () => {
  const ONLY_A_TILE = 'only a tile';
  registerWidgets({
    [ONLY_A_TILE]: {
      device: ({ entity, navigateToDetails }) => (
        <Button text={entity.name} onPress={() => navigateToDetails?.()} />
      ),
    },
  });
  const lampConfig = getLocalConfigByProductId(E27)!;

  it.each([
    ['no controls', { ...lampConfig, widgets: [{ widget: ONLY_A_TILE, category: 'homescreen' }] }],
    ['no tile', getLocalConfigByProductId(PET_WATER_FOUNTAIN)!],
    ['no configuration', { productId: productWithoutConfiguration, error: true } as const],
  ])('%s can still be renamed and removed', async (_, config) => {
    registerScreens({ [RoomRoute.DEVICE_DETAILS]: true, [DeviceSettingsRoute.LIGHT_SETTINGS]: true });
    const home = openTestControls();
    home.addDevice('desk', {}, { productId: config.productId, name: 'Desk' });
    home.store.dispatch(deviceConfigActions.addDeviceConfig(config));
    home.show(
      <TestScreens
        screens={{
          Home: TileOfDesk,
          [RoomRoute.DEVICE_DETAILS]: DeviceDetailsScreen,
          [DeviceSettingsRoute.LIGHT_SETTINGS]: LightSettingsScreen,
        }}
      />,
    );

    await page.getByRole('button', { name: 'Desk' }).click();
    await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveValue('Desk');
    await page.getByRole('button', { name: 'settings' }).click();
    await expect.element(page.getByRole('button', { name: 'Remove device' })).toBeVisible();
  });
});

describe('the screen of a device', () => {
  const UNKNOWN_WIDGET = '@pmr/widget/drinu-q7';

  it.each([
    ['leaves out unknown widgets', { widgets: [LampBrightnessWidgetId, UNKNOWN_WIDGET], text: 'brightness' }],
    ['shows an error if all widgets are unknown', { widgets: [UNKNOWN_WIDGET], text: ERROR }],
  ])('%s', async (_, { widgets, text }) => {
    const widgetConfigs = [
      { widget: LampWidgetId, category: 'homescreen' },
      ...widgets.map((widget) => ({ widget, category: 'detailscreen' })),
    ];

    openTestControls().show(getDetailWidgets({ entity: device(E27), widgetConfigs }));

    await expect.poll(() => document.getElementById('root')!.textContent).toBe(text);
  });
});

/** Creates a widget that shows only its name, and whether it stands for a group. */
function createWidget(name: string): Widget {
  return {
    device: () => <Text>{name}</Text>,
    group: ({ deviceConfig }) => (
      <Text>{`group of ${name}s${deviceConfig ? '' : ', without a product'}`}</Text>
    ),
  };
}

function device(productId: string): Entity {
  return { localDeviceId: 'desk', productId, name: 'Desk' };
}

function room(...productIds: string[]): Room {
  return { id: 'room', name: 'Desk', icon: '', type: 'room', devices: devicesOf(productIds) };
}

function group(...productIds: string[]): DeviceGroup {
  return { id: 'group', name: 'Desk', type: 'group', devices: devicesOf(productIds) };
}

function devicesOf(productIds: string[]) {
  return productIds.map((productId) => ({ localDeviceId: `device of ${productId}`, productId }));
}

const TileOfDesk = () => <DeviceWidget entity={useSelector(getDeviceById('desk'))!} />;
