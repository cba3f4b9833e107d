import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { AirPuvraSettingsScreen } from '../appliances/airPuvra/AirPuvraSettingsScreen';
import { MaintenanceDetailScreen } from '../appliances/vacuum/MaintenanceDetailScreen';
import { ListScreen } from '../ListScreen';
import { LightSettingsScreen } from './LightSettingsScreen';
import { RoomSettingsScreen } from './PlaceSettings';

vi.mock('#/communication/cloud/socket/socket');

const { LIGHT_SETTINGS, ROOM_SETTINGS, AIR_PUVRA_SETTINGS, MAINTENANCE_DETAIL } = DeviceSettingsRoute;
const Below = () => null;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const sent = () => home.takeSent().map(([to, { type: _type, ...message }]) => [to, message]);
const record = (id: string) => home.store.getState().devices[id]!;

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', { fade: { in: 0, out: 0 }, power_on: 2 }, { firmwareVersion: '9.0.0' });
  home.show(
    <TestScreens
      screens={{
        below: Below,
        [LIGHT_SETTINGS]: LightSettingsScreen,
        [ROOM_SETTINGS]: RoomSettingsScreen,
        [AIR_PUVRA_SETTINGS]: AirPuvraSettingsScreen,
        [MAINTENANCE_DETAIL]: MaintenanceDetailScreen,
        [ModalRoute.LIST]: ListScreen,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

async function pickTime(row: string | RegExp, digits: string) {
  await button(row).click();
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
  await button('Set time').click();
}

test('sends only the changed transition to the lamp, and shows both in the settings', async () => {
  navigate(LIGHT_SETTINGS, { entity: record('lamp') });
  await pickTime('Switch On Transition', '1234');
  await expect.element(button(/Switch On Transition/)).toHaveTextContent('12 s 34 cs');
  await pickTime('Switch Off Transition', '50');
  expect(sent()).toEqual([
    ['lamp', { fade: { in: 12340 } }],
    ['lamp', { fade: { out: 500 } }],
  ]);
  expect(record('lamp').fade).toEqual({ in: 12340, out: 500 });
});

test('a moved lamp is in one room only, and removed rooms are not offered', async () => {
  const room = (id: string) => ({ id, name: id, icon: '', type: 'room' as const, devices: [] });
  home.store.dispatch(roomActions.setRooms([room('Kitchen'), room('Hall')]));
  const devices = () => home.store.getState().rooms.list.map((each) => each.devices.length);
  navigate(LIGHT_SETTINGS, { entity: record('lamp') });
  for (const [name, then] of [
    ['Kitchen', [1, 0]],
    ['Hall', [0, 1]],
    ['None', [0, 0]],
  ] as const) {
    await button(/^Room/).click();
    await button(name).click();
    await expect.poll(devices).toEqual(then);
    await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(LIGHT_SETTINGS);
  }
  await button(/^Room/).click();
  await expect.element(button('Hall')).toBeVisible();
  home.store.dispatch(roomActions.removeRoom('Hall'));
  await expect.element(button('Hall')).not.toBeInTheDocument();
  await expect.element(button('Kitchen')).toBeVisible();
});

test('a room offers transitions only if all its lights can fade', async () => {
  const member = (localDeviceId: string) => ({ localDeviceId, productId: record(localDeviceId).productId });
  home.addDevice('old', {}, { productId: ProductIds.E27, firmwareVersion: '0.0.1' });
  const kitchen = { id: 'kitchen', name: 'Kitchen', icon: '', type: 'room' as const };
  home.store.dispatch(roomActions.setRooms([{ ...kitchen, devices: [member('lamp')] }]));
  navigate(ROOM_SETTINGS, { entityId: 'kitchen' });
  await pickTime('Switch On Room Transition', '150');
  expect(home.store.getState().rooms.list[0]!.temp_fade).toEqual({ in: 1500, out: 0 });
  home.store.dispatch(roomActions.updateRoom({ id: 'kitchen', devices: [member('lamp'), member('old')] }));
  await expect.element(button(/Switch On Room/)).not.toBeInTheDocument();
});

test('the settings of a removed lamp or room keep their content while they close', async () => {
  const kitchen = { id: 'kitchen', name: 'Kitchen', icon: '', type: 'room' as const, devices: [] };
  home.store.dispatch(roomActions.setRooms([kitchen]));
  navigate(ROOM_SETTINGS, { entityId: 'kitchen' });
  await expect.element(button('Edit room')).toBeVisible();
  home.store.dispatch(roomActions.removeRoom('kitchen'));
  navigate(LIGHT_SETTINGS, { entity: record('lamp') });
  await expect.element(button(/Switch On Transition/)).toBeVisible();
  const shown = () => document.getElementById('root')!.textContent;
  const before = shown();
  expect(before).toContain('Edit room');
  home.store.dispatch(deviceActions.removeDevice(record('lamp')));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(shown()).toBe(before);
});

test.each([
  ['at home', { type: 'local' }, /^Do you really want to delete/],
  ['from outside', { type: 'cloud' }, /^The device is only connected through the cloud.* reset it manually/],
  ['that is out of reach', { status: 'offline' }, /^The device is not connected.* reset it manually/],
] as const)('removing a lamp %s says whether it needs a manual reset', async (_, connection, question) => {
  home.connect('lamp', connection);
  navigate(LIGHT_SETTINGS, { entity: record('lamp') });
  await button('Remove device').click();
  await expect.element(page.getByText(question)).toBeVisible();
  await page.getByRole('button', { name: 'No', exact: true }).click();
});

test('the light of a purifier becomes a separate lamp and no longer shows the air quality', async () => {
  home.addDevice('puvra', { aqil_switch: 1, pet_tm: 0 }, { productId: ProductIds.AIR_PUVRA });
  navigate(AIR_PUVRA_SETTINGS, { entity: record('puvra') });
  const separate = page.getByRole('switch', { name: 'Separate light as a device' });
  await separate.click();
  await expect.element(separate).toBeChecked();
  await separate.click();
  await expect.element(separate).not.toBeChecked();
  expect(sent()).toEqual([
    ['puvra', { aqil_switch: 0, les: 'on' }],
    ['puvra', { aqil_switch: 1, les: 'off' }],
  ]);
  expect(record('puvra').separateDeviceEnabled).toBe(false);
});

test('the counter of a worn part starts at 0 again after a reset', async () => {
  home.addDevice('vacuum', { filter: 80, filter_tresh: 9000 }, { productId: ProductIds.ZR2 });
  navigate(MAINTENANCE_DETAIL, { selectedItem: 'filter', localDeviceId: 'vacuum' });
  await expect.element(page.getByText('Total runtime 30 hours')).toBeVisible();
  await userEvent.click(button('Reset runtime'));
  expect(sent()[0]).toEqual(['vacuum', { action: 'reset', filter: true }]);
  home.report('vacuum', { filter: true }); // confirms the reset
  await expect.element(page.getByText('Total runtime 0 hours')).toBeVisible();
});
