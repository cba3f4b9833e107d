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

  /** Another phone's changes reach the form through the store. */
  const changeOnOtherPhone = setRooms;

  it('accepts a name that another room already has', async () => {
    setRooms(kitchen, hall);
    navigate(ModalRoute.ROOM_EDIT, { room: kitchen });

    await userEvent.fill(nameField, 'Hall');
    await button('Save').click();

    await expect.poll(storedRooms).toEqual([{ ...kitchen, name: 'Hall' }, hall]);
  });

  describe('when another phone moves a lamp to another room', () => {
    const reason = page.getByText(/^Other devices have a room already/);
    beforeEach(async () => {
      setRooms(kitchen, hall);
      navigate(ModalRoute.ROOM_EDIT, { room: kitchen });
      await expect.element(checkbox('shelf')).toBeChecked();
      await expect.element(reason).not.toBeInTheDocument();
      await userEvent.fill(nameField, 'Bar');

      changeOnOtherPhone({ ...kitchen, devices: [sofa] }, { ...hall, devices: [shelf] });
    });

    it('no longer offers the lamp, and says why', async () => {
      await expect.element(checkbox('shelf')).not.toBeInTheDocument();
      await expect.element(reason).toBeVisible();
    });

    it('saves the edited room without the lamp', async () => {
      await expect.element(checkbox('shelf')).not.toBeInTheDocument();

      await button('Save').click();

      await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('Home');
      expect(storedRooms()[0]).toEqual({ ...kitchen, name: 'Bar', devices: [sofa] });
    });
  });

  it('merges the user’s changes with those that another phone makes in the meantime', async () => {
    const before = { ...kitchen, devices: [shelf] };
    setRooms(before);
    navigate(ModalRoute.ROOM_EDIT, { room: before });

    await userEvent.fill(nameField, 'Bar');
    await checkbox('shelf').click(); // removes it from the room
    changeOnOtherPhone({ ...before, name: 'Cellar', icon: 'room_office', devices: [sofa, shelf] });
    await expect.element(checkbox('sofa')).toBeChecked();
    await expect.element(button('room_office')).toBeVisible();
    await button('Save').click();

    const merged = {
      ...before,
      name: 'Bar', // from the user, although the other phone has changed it, too
      icon: 'room_office', // from the other phone
      devices: [sofa], // added by the other phone, while the user has removed the shelf
    };
    await expect.poll(storedRooms).toEqual([merged]);
  });
});

describe('the form of a group', () => {
  const storedGroups = () => home.store.getState().deviceGroups.list;
  const fadeTimes = { in: 0, out: 200 };
  beforeEach(async () => {
    home.addGroup('group', ['sofa'], { temp_fade: fadeTimes });
    navigate(ModalRoute.EDIT_DEVICE_GROUP, { id: 'group' });
    await userEvent.fill(nameField, 'Evening');
  });

  it('keeps the fade times, which it doesn’t show', async () => {
    await button('Save').click();

    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening', temp_fade: fadeTimes }]);
  });

  it('doesn’t add a ticked lamp that has been removed from the home in the meantime', async () => {
    await checkbox('shelf').click();
    home.store.dispatch(deviceActions.removeDevice(shelf));
    await button('Save').click();

    await expect
      .poll(storedGroups)
      .toMatchObject([{ name: 'Evening', devices: [{ localDeviceId: 'sofa' }] }]);
  });
});
