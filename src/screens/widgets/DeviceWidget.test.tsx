import { Text } from 'react-native';
import { useSelector } from 'react-redux';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { DeviceSettingsRoute, RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { localConfigs } from '#/devices/products/productConfigs/localConfigs';
import type { Room } from '#/devices/roomsSlice';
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

function createWidget(name: string): Widget {
  return {
    device: ({ navigateToDetails }) => (
      <Text role="button" onPress={() => navigateToDetails?.()}>
        {name}
      </Text>
    ),
    group: ({ deviceConfig }) => (
      <Text>{`group of ${name}s${deviceConfig ? '' : ' without a product'}`}</Text>
    ),
  };
}

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, ZR2: VACUUM, AIR_PUVRA: PURIFIER } = ProductIds;
const PRODUCT_WITH_UNKNOWN_WIDGET = ProductIds.PET_WATER_FOUNTAIN;
const PRODUCT_WITHOUT_CONFIGURATION = '@tovra.broken';
const PRODUCT_NOT_LOADED_YET = '@tovra.new';

/** The name of every device, room and group in these tests. */
const NAME = 'Desk';
const ERROR = `Error while loading the configDevice: ${NAME}`;

const device = (productId: string) => ({ localDeviceId: 'desk', productId, name: NAME });
const room = (...productIds: string[]): Room => ({
  id: 'room',
  name: NAME,
  icon: '',
  type: 'room',
  devices: productIds.map(device),
});
const group = (...productIds: string[]): DeviceGroup => ({
  id: 'group',
  name: NAME,
  type: 'group',
  devices: productIds.map(device),
});

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  const { addDeviceConfig } = deviceConfigActions;
  for (const config of Object.values(localConfigs)) home.store.dispatch(addDeviceConfig(config));
  home.store.dispatch(addDeviceConfig({ productId: PRODUCT_WITHOUT_CONFIGURATION, error: true }));
});

const getShownText = () => document.getElementById('root')!.textContent;

it.each<[string, { entity: Entity; text: string }]>([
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
    'of a room without lights is the widget of lamps',
    { entity: room(VACUUM, PURIFIER), text: 'group of lamps without a product' },
  ],
  ['of an empty room is the widget of lamps', { entity: room(), text: 'group of lamps without a product' }],
  [
    'of a group without lights is the widget of its first device',
    { entity: group(PURIFIER, VACUUM), text: 'group of purifiers' },
  ],
  ['of an empty group is empty', { entity: group(), text: '' }],
])('the tile %s', (_, { entity, text }) => {
  home.show(<DeviceWidget entity={entity} />);

  expect(getShownText()).toBe(text);
});

// The screen of a room does this, to show all lights with the widget of their shield.
it('a tile is the widget of another product if the screen asks for that product', () => {
  home.show(<DeviceWidget entity={device(LAMP)} refProductId={SHIELD} />);

  expect(getShownText()).toBe('shield');
});

const tile = { widget: LampWidgetId, category: 'homescreen' };
const brightness = { widget: LampBrightnessWidgetId, category: 'detailscreen' };
const unknownWidget = { widget: '@pmr/widget/drinu-q7', category: 'detailscreen' };

it.each([
  ['leaves out unknown widgets', { widgetConfigs: [tile, brightness, unknownWidget], text: 'brightness' }],
  ['shows an error if all its widgets are unknown', { widgetConfigs: [tile, unknownWidget], text: ERROR }],
])('the screen of a device %s', (_, { widgetConfigs, text }) => {
  home.show(getDetailWidgets({ entity: device(LAMP), widgetConfigs }));

  expect(getShownText()).toBe(text);
});

describe('a device without controls', () => {
  const PRODUCT_WITH_ONLY_A_TILE = '@tovra.plain';

  it.each([
    ['has only a tile', PRODUCT_WITH_ONLY_A_TILE],
    ['has only an unknown widget', PRODUCT_WITH_UNKNOWN_WIDGET],
    ['has no configuration', PRODUCT_WITHOUT_CONFIGURATION],
  ])('still has a screen for its name and settings if its product %s', async (_, productId) => {
    const onlyTile = { ...localConfigs[LAMP]!, productId: PRODUCT_WITH_ONLY_A_TILE, widgets: [tile] };
    home.store.dispatch(deviceConfigActions.addDeviceConfig(onlyTile));
    home.addDevice('desk', {}, { productId, name: NAME });
    await showScreens(home, {
      Home: <TileOfDesk />,
      [RoomRoute.DEVICE_DETAILS]: <DeviceDetailsScreen />,
      [DeviceSettingsRoute.LIGHT_SETTINGS]: <LightSettingsScreen />,
    });

    await page.getByRole('button').click(); // the tile
    await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveValue(NAME);

    await page.getByRole('button', { name: 'settings' }).click();
    await expect.element(page.getByRole('button', { name: 'Remove device' })).toBeVisible();
  });
});

const TileOfDesk = () => <DeviceWidget entity={useSelector(getDeviceById('desk'))!} />;
