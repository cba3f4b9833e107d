import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { type Room, roomActions } from '#/devices/roomsSlice';
import { EditDeviceGroupScreen } from './groups/EditDeviceGroupScreen';
import { RoomIconScreen } from './rooms/RoomIconScreen';
import { RoomsEditScreen } from './rooms/RoomsEditScreen';

vi.mock('#/communication/cloud/socket/socket');

const Below = () => null;
const openRoute = () => navigationRef.getCurrentRoute()?.name;
const save = page.getByRole('button', { name: 'Save' });
const field = page.getByRole('textbox');

const member = (localDeviceId: string) => ({ localDeviceId, productId: ProductIds.E27_RGB });
const kitchen: Room = {
  id: 'kitchen',
  name: 'Kitchen',
  icon: 'room_kitchen',
  type: 'room',
  devices: [member('lamp'), member('shelf')],
  temp_fade: { in: 1500, out: 0 },
};

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  for (const id of ['lamp', 'shelf']) home.addDevice(id, {}, { onboardingComplete: true });
  home.show(
    <TestScreens
      screens={{
        below: Below,
        [ModalRoute.ROOM_EDIT]: RoomsEditScreen,
        [ModalRoute.ROOM_SELECT_ICON]: RoomIconScreen,
        [ModalRoute.EDIT_DEVICE_GROUP]: EditDeviceGroupScreen,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

test('saving a room keeps its transition, but drops devices that were moved to another room', async () => {
  const hall: Room = { ...kitchen, id: 'hall', name: 'Hall', devices: [] };
  home.store.dispatch(roomActions.setRooms([kitchen, hall]));
  navigate(ModalRoute.ROOM_EDIT, { room: kitchen });
  await expect.element(page.getByRole('checkbox', { name: 'shelf' })).toBeChecked();
  const hint = page.getByText(/^Other devices have a room already/);
  await expect.element(hint).not.toBeInTheDocument();
  await userEvent.fill(field, 'Hall');
  const moved = { ...kitchen, devices: [member('lamp')] };
  home.store.dispatch(roomActions.setRooms([moved, { ...hall, devices: [member('shelf')] }]));
  await expect.element(page.getByRole('checkbox', { name: 'shelf' })).not.toBeInTheDocument();
  await expect.element(hint).toBeVisible();
  await save.click();
  await expect.poll(openRoute).toBe('below');
  expect(home.store.getState().rooms.list[0]).toEqual({ ...moved, name: 'Hall' });
});

test('an open form shows the changes of other phones, and saving keeps them', async () => {
  home.store.dispatch(roomActions.setRooms([{ ...kitchen, devices: [member('shelf')] }]));
  navigate(ModalRoute.ROOM_EDIT, { room: kitchen });
  await userEvent.fill(field, 'Bar');
  await page.getByRole('checkbox', { name: 'shelf' }).click();
  const theirs = { ...kitchen, name: 'Cellar', icon: 'room_office' };
  home.store.dispatch(roomActions.setRooms([theirs]));
  await expect.element(page.getByRole('checkbox', { name: 'lamp' })).toBeChecked();
  await expect.element(page.getByRole('button', { name: 'room_office' })).toBeVisible();
  await save.click();
  const saved = { ...theirs, name: 'Bar', devices: [member('lamp')] };
  await expect.poll(() => home.store.getState().rooms.list).toEqual([saved]);
});

test('saving a group keeps its transition, but drops removed devices', async () => {
  const groups = () => home.store.getState().deviceGroups.list;
  home.addGroup('group', ['lamp'], { temp_fade: { in: 0, out: 200 } });
  navigate(ModalRoute.EDIT_DEVICE_GROUP, { id: 'group' });
  await userEvent.fill(field, 'Evening');
  await page.getByRole('checkbox', { name: 'shelf' }).click();
  home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices.shelf!));
  await save.click();
  const devices = [{ localDeviceId: 'lamp' }];
  await expect.poll(groups).toMatchObject([{ name: 'Evening', devices, temp_fade: { in: 0, out: 200 } }]);
});
