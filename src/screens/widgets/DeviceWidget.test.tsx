import { Text, View } from 'react-native';
import { useSelector } from 'react-redux';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/showScreens';
import { DeviceSettingsRoute, RoomRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import type { StoredDeviceConfig } from '#/devices/products/productConfig';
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

// The configuration of a product lists its widgets: one for the tile on the home screen, and others for the device's own
// screen. The widgets of these tests only show their name, such as "lamp", or "group of lamps" for rooms and groups.
registerWidgets({
  [LampWidgetId]: createWidget('lamp'),
  [LampBrightnessWidgetId]: createWidget('brightness'),
  [LedShieldWidgetId]: createWidget('shield'),
  [AirPuvraWidgetId]: createWidget('purifier'),
});

/** The widgets of rooms and groups call this with their product. */
const receiveProduct = vi.fn();

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, ZR2: VACUUM, AIR_PUVRA: PURIFIER } = ProductIds;
const PRODUCT_WITH_UNKNOWN_WIDGET = ProductIds.PET_WATER_FOUNTAIN;
const PRODUCT_WITHOUT_CONFIGURATION = '@tovra.broken';
const PRODUCT_NOT_LOADED_YET = '@tovra.new';

/** The name of every device, room and group in these tests. */
const NAME = 'Desk';
const ERROR = `Error while loading the configDevice: ${NAME}`;

it.each([
  ['of a device is the widget of its product', { entity: device(LAMP), text: 'lamp' }],
  [
    'of a device is an error if its product has only an unknown widget',
    { entity: device(PRODUCT_WITH_UNKNOWN_WIDGET), text: ERROR },
  ],
  [
    'of a device is an error if its product has no configuration',
    { entity: device(PRODUCT_WITHOUT_CONFIGURATION), text: ERROR },
  ],
  ['of a device is an error if it has no product', { entity: device(''), text: ERROR }],
  [
    'of a device is empty while its product is not loaded yet',
    { entity: device(PRODUCT_NOT_LOADED_YET), text: '' },
  ],
  [
    'of a room is the widget of its lights, even if another device comes first',
    { entity: room(VACUUM, SHIELD), text: 'group of shields' },
  ],
  [
    'of a group without lights is the widget of its first device',
    { entity: group(PURIFIER, VACUUM), text: 'group of purifiers' },
  ],
  ['of an empty group is empty', { entity: group(), text: '' }],
])('the tile %s', async (_, { entity, text }) => {
  expect(await showTile(entity)).toBe(text);
});

it.each([
  ['without lights', room(VACUUM, PURIFIER)],
  ['without devices', room()],
])('the tile of a room %s is the widget of lamps', async (_, roomWithoutLights) => {
  expect(await showTile(roomWithoutLights)).toBe('group of lamps');
  expect(receiveProduct).toHaveBeenLastCalledWith(undefined); // The room has no lamp whose product it could be.
});

// The screen of a room does this, to show all lights with the widget of their shield.
it('a tile is the widget of another product if the screen asks for that product', async () => {
  expect(await showTile(device(LAMP), { refProductId: SHIELD })).toBe('shield');
});

describe('the screen of a device', () => {
  const UNKNOWN_WIDGET = '@pmr/widget/drinu-q7';

  it.each([
    [
      'leaves out unknown widgets',
      { widgets: [forScreen(LampBrightnessWidgetId), forScreen(UNKNOWN_WIDGET)], text: 'brightness' },
    ],
    ['shows an error if all widgets are unknown', { widgets: [forScreen(UNKNOWN_WIDGET)], text: ERROR }],
  ])('%s', async (_, { widgets, text }) => {
    const widgetConfigs = [forTile(LampWidgetId), ...widgets];

    openTestControls().show(getDetailWidgets({ entity: device(LAMP), widgetConfigs }));

    await expect.poll(() => document.getElementById('root')!.textContent).toBe(text);
  });
});

describe('a device without controls', () => {
  const TILE_WITH_NAME = 'tile with name';
  registerWidgets({
    [TILE_WITH_NAME]: {
      device: ({ entity, navigateToDetails }) => (
        <Button text={entity.name} onPress={() => navigateToDetails?.()} />
      ),
    },
  });

  it.each([
    ['has only a tile', { ...getLocalConfigByProductId(LAMP)!, widgets: [forTile(TILE_WITH_NAME)] }],
    ['has only an unknown widget', getLocalConfigByProductId(PRODUCT_WITH_UNKNOWN_WIDGET)!],
    ['has no configuration', { productId: PRODUCT_WITHOUT_CONFIGURATION, error: true } as const],
  ])('still has a screen for its name and settings if its product %s', async (_, config) => {
    showTileAndScreensOfDevice(config);

    await page.getByRole('button', { name: NAME }).click();
    await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveValue(NAME);

    await page.getByRole('button', { name: 'settings' }).click();
    await expect.element(page.getByRole('button', { name: 'Remove device' })).toBeVisible();
  });

  function showTileAndScreensOfDevice(config: StoredDeviceConfig) {
    // The app hides buttons that lead to screens that it doesn't have.
    registerScreens({ [RoomRoute.DEVICE_DETAILS]: true, [DeviceSettingsRoute.LIGHT_SETTINGS]: true });
    const home = openTestControls();
    home.addDevice('desk', {}, { productId: config.productId, name: NAME });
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
  }
});

const TileOfDesk = () => <DeviceWidget entity={useSelector(getDeviceById('desk'))!} />;

/** Shows the tile on the home screen. Resolves to its text. */
async function showTile(entity: Entity, props: { refProductId?: string } = {}): Promise<string | null> {
  const { store, show } = openTestControls();
  for (const productId of [LAMP, VACUUM, PURIFIER, SHIELD, PRODUCT_WITH_UNKNOWN_WIDGET]) {
    store.dispatch(deviceConfigActions.addDeviceConfig(getLocalConfigByProductId(productId)!));
  }
  store.dispatch(
    deviceConfigActions.addDeviceConfig({ productId: PRODUCT_WITHOUT_CONFIGURATION, error: true }),
  );
  show(
    <View testID="tile">
      <DeviceWidget entity={entity} {...props} />
    </View>,
  );
  const tile = page.getByTestId('tile');
  await expect.element(tile).toBeInTheDocument();
  return tile.element().textContent;
}

/** Creates the configuration of a widget for the home screen. */
function forTile(widget: string) {
  return { widget, category: 'homescreen' };
}

/** Creates the configuration of a widget for the device's own screen. */
function forScreen(widget: string) {
  return { widget, category: 'detailscreen' };
}

function createWidget(name: string): Widget {
  return {
    device: () => <Text>{name}</Text>,
    group({ deviceConfig }) {
      receiveProduct(deviceConfig?.productId);
      return <Text>{`group of ${name}s`}</Text>;
    },
  };
}

function device(productId: string): Entity {
  return { localDeviceId: 'desk', productId, name: NAME };
}

function room(...productIds: string[]): Room {
  return { id: 'room', name: NAME, icon: '', type: 'room', devices: devicesOf(productIds) };
}

function group(...productIds: string[]): DeviceGroup {
  return { id: 'group', name: NAME, type: 'group', devices: devicesOf(productIds) };
}

function devicesOf(productIds: string[]) {
  return productIds.map((productId) => ({ localDeviceId: `device of ${productId}`, productId }));
}
