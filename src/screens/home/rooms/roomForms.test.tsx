import { Dimensions } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { AddNewRoomScreen } from './AddNewRoomScreen';
import { RoomIconScreen } from './RoomIconScreen';

describe('the form for a new room', () => {
  const nameField = page.getByRole('textbox');

  let home: TestControls;
  beforeEach(async () => {
    home = openTestControls();
    home.addDevice('Sofa lamp', {});
    home.addDevice('Shelf lamp', {});
    await showScreens(home, {
      Home: null,
      [ModalRoute.ADD_ROOM]: <AddNewRoomScreen />,
      [ModalRoute.ROOM_SELECT_ICON]: <RoomIconScreen />,
    });
    navigate(ModalRoute.ADD_ROOM);
  });

  it('keeps the name and the devices while an icon is chosen', async () => {
    await nameField.fill('Study');
    await page.getByRole('checkbox', { name: 'Shelf lamp' }).click();

    await button('room_default').click(); // buttons for icons have the icons' names
    await button('room_office').click();
    await button('Save').click();

    await expect
      .poll(() => home.store.getState().rooms.list)
      .toMatchObject([{ name: 'Study', icon: 'room_office', devices: [{ localDeviceId: 'Shelf lamp' }] }]);
  });

  it('keeps the focus when the keyboard appears and takes half of the page', async () => {
    await nameField.click();

    await setScreenSize({ width: 390, height: 360 });
    await expect.poll(() => Dimensions.get('window').height).toBe(360);
    await userEvent.keyboard('Nursery');

    await expect.element(nameField).toHaveValue('Nursery');
  });
});
