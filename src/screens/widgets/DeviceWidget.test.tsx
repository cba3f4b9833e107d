import { Text, View } from 'react-native';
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

/** Shown if there is no widget. All devices, rooms and groups of these tests are called "Desk". */
const ERROR = 'Error while loading the configDevice: Desk';

describe('the tile of a device', () => {
  it('is the widget of its product', async () => {
    expect(await showTile(device(E27))).toBe('lamp');
  });

  it('is the widget of another product if the device is shown as that product', async () => {
    expect(await showTile(device(E27), { shownAs: VANTERI_BLACK_SHIELD })).toBe('shield');
  });

  it.each([
    ['its product has no known widget', PET_WATER_FOUNTAIN],
    ['its product has no configuration', productWithoutConfiguration],
    ['it has no product', ''],
  ])('is an error if %s', async (_, productId) => {
    expect(await showTile(device(productId))).toBe(ERROR);
  });

  it('is empty while its product is not loaded yet', async () => {
    expect(await showTile(device(productNotLoadedYet))).toBe('');
  });
});

// Only the widgets of lights have a tile for rooms, so a room without lights gets the one for lamps.
describe('the tile of a room', () => {
  it('is the widget of its lights, even if another device comes first', async () => {
    expect(await showTile(room(ZR2, VANTERI_BLACK_SHIELD))).toBe('group of shields');
  });

  it.each([
    ['has no lights', room(ZR2, AIR_PUVRA)],
    ['is empty', room()],
  ])('is the widget of lamps, without a product, if the room %s', async (_, roomWithoutLights) => {
    expect(await showTile(roomWithoutLights)).toBe('group of lamps, without a product');
  });
});

// Unlike rooms, groups can have the widgets of other devices.
describe('the tile of a group', () => {
  it('is the widget of its first device if there are no lights', async () => {
    expect(await showTile(group(AIR_PUVRA, ZR2))).toBe('group of purifiers');
  });

  it('is empty if the group is empty', async () => {
    expect(await showTile(group())).toBe('');
  });
});

describe('a device can be renamed and removed', () => {
  const TILE_WITH_NAME = 'tile with name';
  registerWidgets({
    [TILE_WITH_NAME]: {
      device: ({ entity, navigateToDetails }) => (
        <Button text={entity.name} onPress={() => navigateToDetails?.()} />
      ),
    },
  });
  const onlyTile = [{ widget: TILE_WITH_NAME, category: 'homescreen' }]; // nothing for the "detailscreen"

  it.each([
    ['has a tile, but no controls', { ...getLocalConfigByProductId(E27)!, widgets: onlyTile }],
    ['has no known widget', getLocalConfigByProductId(PET_WATER_FOUNTAIN)!],
    ['has no configuration', { productId: productWithoutConfiguration, error: true } as const],
  ])('even if its product %s', async (_, config) => {
    // The app hides buttons that lead to screens that it doesn't have.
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

/** Shows the tile while the products are known. Resolves to its text. */
async function showTile(entity: Entity, { shownAs }: { shownAs?: string } = {}): Promise<string | null> {
  const { store, show } = openTestControls();
  for (const productId of [E27, ZR2, AIR_PUVRA, PET_WATER_FOUNTAIN, VANTERI_BLACK_SHIELD]) {
    store.dispatch(deviceConfigActions.addDeviceConfig(getLocalConfigByProductId(productId)!));
  }
  store.dispatch(
    deviceConfigActions.addDeviceConfig({ productId: productWithoutConfiguration, error: true }),
  );
  show(
    <View testID="tile">
      <DeviceWidget entity={entity} refProductId={shownAs} />
    </View>,
  );
  const tile = page.getByTestId('tile');
  await expect.element(tile).toBeInTheDocument();
  return tile.element().textContent;
}

const TileOfDesk = () => <DeviceWidget entity={useSelector(getDeviceById('desk'))!} />;

/** Creates a widget that only shows text, such as "lamp" for one device or "group of lamps" for a room or a group. */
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
