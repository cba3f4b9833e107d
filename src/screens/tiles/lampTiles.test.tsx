import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { openTestControls } from '#/control/testing/openTestControls';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { makeReadable } from '#/core/themes/readableColors';
import { themes } from '#/core/themes/themes';
import { type Room, roomActions } from '#/devices/roomsSlice';
import { GroupTile } from './GroupTile';
import { LampTile } from './LampTile';
import { LedShieldTile } from './LedShieldTile';
import { RoomTile } from './RoomTile';
import { borderOpacity, glowOpacity } from './shieldOpacity';

vi.mock('#/communication/cloud/socket/socket');
const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

const DISABLED = themes[0]!.colors.disabled;
const RED = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
/** Returns the colours of the picture at the left end of the tile. */
const pictureColors = () => {
  const shapes = document.querySelector('svg')!.querySelectorAll('[fill], [stroke]');
  return [...shapes].flatMap((shape) => [shape.getAttribute('fill'), shape.getAttribute('stroke')]);
};

test('the picture of a lamp has the colour of its light only while it is on and connected', async () => {
  home.addDevice('lamp', { status: 'on', ...RED });
  home.show(<LampTile entity={home.store.getState().devices.lamp!} />);
  await expect.poll(pictureColors).toContain('#ff0000');
  home.report('lamp', { status: { status: 'off' } });
  await expect.poll(pictureColors).not.toContain('#ff0000');
  home.report('lamp', { status: { status: 'on' } });
  await expect.poll(pictureColors).toContain('#ff0000');
  home.connect('lamp', { status: 'unreachable' });
  await expect.poll(pictureColors).toContain(DISABLED);
  expect(pictureColors()).not.toContain('#ff0000');
});

test('a lamp whose connection status is unknown is shown as connecting', async () => {
  home.addDevice('lamp', {});
  useConnectionStore.getState().removeConnection('lamp');
  home.show(<LampTile entity={home.store.getState().devices.lamp!} />);
  const button = page.getByRole('switch');
  await expect.element(button).toHaveAccessibleDescription('connecting');
  home.connect('lamp', { status: 'offline' });
  await expect.element(button).toHaveAccessibleDescription('not reachable');
});

test('a group has the colour of its reachable lamps, not of those out of reach', async () => {
  home.addDevice('off', { status: 'off', ...RED });
  home.addDevice('lost', { status: 'on', ...RED });
  home.connect('lost', { status: 'offline' });
  home.addGroup('group', ['off', 'lost']);
  home.show(<GroupTile group={home.store.getState().deviceGroups.list[0]!} />);
  await expect.poll(pictureColors).toContain(DISABLED);
  home.report('off', { status: 'on' });
  await expect.poll(pictureColors).toContain('#ff0000');
});

test('white light is visible on a white card, in the picture of a group and of a room', async () => {
  home.addDevice('lamp', { status: 'on', mode: 'cct', temperature: 6500 });
  home.addGroup('group', ['lamp']);
  const shown = makeReadable(themes[0]!.colors).drawLight(getColorByKelvin(6500));
  const group = home.store.getState().deviceGroups.list[0]!;
  const room: Room = { ...group, type: 'room', icon: 'room_kitchen' };
  home.store.dispatch(roomActions.addRoom(room));
  for (const tile of [<GroupTile key="group" group={group} />, <RoomTile key="room" room={room} />]) {
    home.show(tile);
    await expect.poll(pictureColors).toContain(shown);
  }
});

test('a room shown as a group is labelled "All lights" and shows their number', async () => {
  home.addDevice('a', { status: 'on' });
  home.addDevice('b', { status: 'on' });
  home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
  home.addGroup('room', ['vacuum', 'a', 'b']);
  home.show(<GroupTile group={{ ...home.store.getState().deviceGroups.list[0]!, icon: 'room_default' }} />);
  await expect.element(page.getByText('All lights')).toBeVisible();
  await expect.element(page.getByText('2', { exact: true })).toBeVisible();
});

test.each([
  ['offline', 'connected', 'not reachable'],
  ['connected', 'offline', ''],
] as const)(
  'with its lamp %s and its vacuum %s, the lights of a room are described as "%s"',
  async (lamp, vacuum, state) => {
    const devices = [
      { localDeviceId: 'vacuum', productId: ProductIds.ZR2 },
      { localDeviceId: 'lamp', productId: ProductIds.E27 },
    ];
    for (const { localDeviceId, productId } of devices) home.addDevice(localDeviceId, {}, { productId });
    home.connect('lamp', { status: lamp });
    home.connect('vacuum', { status: vacuum });
    const room: Room = { id: 'r', name: 'Study', icon: 'room_attic', type: 'room', devices };
    home.store.dispatch(roomActions.addRoom(room));
    home.show(<RoomTile room={room} />);
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription(state);
  },
);

test('an empty room opens its settings, and a room without lights opens its screen and has no switch', async () => {
  registerScreens({ [DeviceSettingsRoute.ROOM_SETTINGS]: true });
  const room: Room = { id: 'r', name: 'Attic', icon: 'room_attic', type: 'room', devices: [] };
  home.store.dispatch(roomActions.addRoom(room));
  const open = vi.fn();
  home.show(<RoomTile room={room} onPress={open} />);
  const tile = page.getByRole('button', { name: 'Attic' });
  await tile.click();
  expect(navigate.mock.calls).toEqual([['Room_Settings', { entityId: 'r' }]]);

  home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
  const devices = [{ localDeviceId: 'vacuum', productId: ProductIds.ZR2 }];
  home.store.dispatch(roomActions.updateRoom({ id: 'r', devices }));
  await expect.poll(() => tile.click().then(() => open.mock.calls.length)).toBeGreaterThan(0);
  expect(page.getByRole('switch').elements()).toEqual([]);
});

test('the border of a shield has the colour of its light only while it is connected', async () => {
  home.addDevice(
    'shield',
    { status: 'on', brightness: { percentage: 100 }, ...RED },
    { productId: ProductIds.VANTERI_BLACK_SHIELD },
  );
  home.show(<LedShieldTile entity={home.store.getState().devices.shield!} />);
  const redBorders = () =>
    [...document.querySelectorAll('div')].filter(
      (element) => getComputedStyle(element).border === '2px solid rgb(255, 0, 0)',
    );
  await expect.poll(redBorders).toHaveLength(1);
  home.connect('shield', { status: 'unreachable' });
  await expect.poll(redBorders).toHaveLength(0);
});

test.each([
  [1, 0.633, 0.4525],
  [0, 0.66, 0.475],
  [50, 0.78, 0.575],
  [100, 1, 1],
])('a shield at %d %% brightness is still visible', (percentage, border, glow) => {
  expect(borderOpacity(percentage)).toBeCloseTo(border);
  expect(glowOpacity(percentage)).toBeCloseTo(glow);
});
