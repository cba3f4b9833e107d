import { Dimensions } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { createVacuum } from '#/devices/testing/deviceRecords';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { AddNewDeviceGroupScreen } from './groups/AddNewDeviceGroupScreen';
import { EditDeviceGroupScreen } from './groups/EditDeviceGroupScreen';
import { AddNewRoomScreen } from './rooms/AddNewRoomScreen';
import { RoomIconScreen } from './rooms/RoomIconScreen';

const checkbox = (name: string) => page.getByRole('checkbox', { name });
const nameField = page.getByRole('textbox');

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('Sofa', {});
  home.addDevice('Shelf', {});
  home.addDevice('Vacuum', {}, createVacuum('Vacuum'));
  await showScreens(home, {
    Home: EmptyScreen,
    [ModalRoute.ADD_ROOM]: AddNewRoomScreen,
    [ModalRoute.ADD_DEVICE_GROUP]: AddNewDeviceGroupScreen,
    [ModalRoute.EDIT_DEVICE_GROUP]: EditDeviceGroupScreen,
    [ModalRoute.ROOM_SELECT_ICON]: RoomIconScreen,
  });
});

const storedGroups = () => home.store.getState().deviceGroups.list;

describe('the form for a new group', () => {
  beforeEach(() => navigate(ModalRoute.ADD_DEVICE_GROUP));

  it('offers only devices of one kind as soon as one is ticked', async () => {
    await expect.element(checkbox('Vacuum')).toBeVisible();

    await checkbox('Sofa').click();

    await expect.element(checkbox('Shelf')).toBeVisible();
    await expect.element(checkbox('Vacuum')).not.toBeInTheDocument();
  });

  it('can’t be saved without a name', async () => {
    await checkbox('Sofa').click();
    await nameField.fill('Reading');
    await expect.element(button('Save')).toBeEnabled();

    await nameField.fill('   ');

    await expect.element(button('Save')).toBeDisabled();
  });

  it('gives a group another name if its name is taken', async () => {
    home.addGroup('Evening', ['Sofa']);
    await checkbox('Sofa').click();
    await nameField.fill(' Evening ');

    await button('Save').click();

    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening' }, { name: 'Evening 2' }]);
  });

  it('saves the group once, even after a double click', async () => {
    await checkbox('Sofa').click();
    await nameField.fill('Reading');
    await expect.element(button('Save')).toBeEnabled();
    const saveButton = button('Save').element() as HTMLElement;

    saveButton.click();
    saveButton.click();
    await expect.poll(getOpenScreen).toBe('Home'); // the form closes after saving

    expect(storedGroups()).toMatchObject([{ name: 'Reading', devices: [{ localDeviceId: 'Sofa' }] }]);
  });
});

describe('the form for an existing group', () => {
  beforeEach(() => {
    home.addGroup('group', ['Sofa'], { temp_fade: { in: 0, out: 200 } });
    navigate(ModalRoute.EDIT_DEVICE_GROUP, { id: 'group' });
  });

  it('keeps the fade times of the group, which it doesn’t show', async () => {
    await nameField.fill('Evening');

    await button('Save').click();

    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening', temp_fade: { in: 0, out: 200 } }]);
  });

  it('doesn’t add a ticked lamp that has been removed from the home', async () => {
    await nameField.fill('Evening');
    await checkbox('Shelf').click();
    home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'Shelf' }));

    await button('Save').click();

    const onlySofa = [{ localDeviceId: 'Sofa' }];
    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening', devices: onlySofa }]);
  });
});

describe('the form for a new room', () => {
  beforeEach(() => navigate(ModalRoute.ADD_ROOM));

  it('keeps the name and the devices while an icon is chosen', async () => {
    await nameField.fill('Study');
    await checkbox('Shelf').click();

    await button('room_default').click(); // buttons for icons have the icons' names
    await button('room_office').click();
    await button('Save').click();

    await expect
      .poll(() => home.store.getState().rooms.list)
      .toMatchObject([{ name: 'Study', icon: 'room_office', devices: [{ localDeviceId: 'Shelf' }] }]);
  });

  it('keeps the focus when the keyboard appears and takes half of the page', async () => {
    await nameField.click();

    await setScreenSize({ width: 390, height: 360 });
    await expect.poll(() => Dimensions.get('window').height).toBe(360);
    await userEvent.keyboard('Nursery');

    await expect.element(nameField).toHaveValue('Nursery');
  });
});
