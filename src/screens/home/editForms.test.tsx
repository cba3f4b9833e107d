import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { type Room, roomActions } from '#/devices/roomsSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { EditDeviceGroupScreen } from './groups/EditDeviceGroupScreen';
import { RoomIconScreen } from './rooms/RoomIconScreen';
import { RoomsEditScreen } from './rooms/RoomsEditScreen';

const button = (name: string) => page.getByRole('button', { name });
const checkbox = (name: string) => page.getByRole('checkbox', { name });
const nameField = page.getByRole('textbox');

/** The lamps of the home, as rooms list them. */
const sofa = createColourLamp('sofa');
const shelf = createColourLamp('shelf');

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('sofa', {}, { onboardingComplete: true });
  home.addDevice('shelf', {}, { onboardingComplete: true });
  home.show(
    <TestScreens
      screens={{
        Home: () => null,
        [ModalRoute.ROOM_EDIT]: RoomsEditScreen,
        [ModalRoute.ROOM_SELECT_ICON]: RoomIconScreen,
        [ModalRoute.EDIT_DEVICE_GROUP]: EditDeviceGroupScreen,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

describe('the form of a room', () => {
  const kitchen: Room = {
    id: 'kitchen',
    name: 'Kitchen',
    icon: 'room_kitchen',
    type: 'room',
    devices: [sofa, shelf],
    temp_fade: { in: 1500, out: 0 },
  };
  const hall: Room = { id: 'hall', name: 'Hall', icon: 'room_hallway', type: 'room', devices: [] };
  const storedRooms = () => home.store.getState().rooms.list;
  const setRooms = (...rooms: Room[]) => home.store.dispatch(roomActions.setRooms(rooms));

  it('accepts the name of another room, and changes nothing else', async () => {
    setRooms(kitchen, hall);
    navigate(ModalRoute.ROOM_EDIT, { room: kitchen });

    await userEvent.fill(nameField, 'Hall');
    await button('Save').click();

    await expect.poll(storedRooms).toEqual([{ ...kitchen, name: 'Hall' }, hall]);
  });

  it('no longer offers a device that another phone has moved to another room, and says why', async () => {
    setRooms(kitchen, hall);
    navigate(ModalRoute.ROOM_EDIT, { room: kitchen });
    await expect.element(checkbox('shelf')).toBeChecked();
    const hint = page.getByText(/^Other devices have a room already/);
    await expect.element(hint).not.toBeInTheDocument();
    await userEvent.fill(nameField, 'Bar');

    setRooms({ ...kitchen, devices: [sofa] }, { ...hall, devices: [shelf] });
    await expect.element(checkbox('shelf')).not.toBeInTheDocument();
    await expect.element(hint).toBeVisible();
    await button('Save').click();

    await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('Home');
    expect(storedRooms()[0]).toEqual({ ...kitchen, name: 'Bar', devices: [sofa] });
  });

  it('shows what other phones change in the meantime, and merges it with the user’s changes', async () => {
    setRooms({ ...kitchen, devices: [shelf] });
    navigate(ModalRoute.ROOM_EDIT, { room: kitchen });

    // The user changes the name and removes the shelf.
    await userEvent.fill(nameField, 'Bar');
    await checkbox('shelf').click();
    // Another phone changes the name and the icon, and adds the sofa.
    setRooms({ ...kitchen, name: 'Cellar', icon: 'room_office', devices: [sofa, shelf] });
    await expect.element(checkbox('sofa')).toBeChecked();
    await expect.element(button('room_office')).toBeVisible();
    await button('Save').click();

    const merged = { ...kitchen, name: 'Bar', icon: 'room_office', devices: [sofa] };
    await expect.poll(storedRooms).toEqual([merged]);
  });
});

describe('the form of a group', () => {
  it('keeps the transition, but not devices that have been removed in the meantime', async () => {
    home.addGroup('group', ['sofa'], { temp_fade: { in: 0, out: 200 } });
    navigate(ModalRoute.EDIT_DEVICE_GROUP, { id: 'group' });
    await userEvent.fill(nameField, 'Evening');
    await checkbox('shelf').click(); // adds it

    home.store.dispatch(deviceActions.removeDevice(shelf));
    await button('Save').click();

    await expect
      .poll(() => home.store.getState().deviceGroups.list)
      .toMatchObject([
        { name: 'Evening', devices: [{ localDeviceId: 'sofa' }], temp_fade: { in: 0, out: 200 } },
      ]);
  });
});
