import { Dimensions } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { AddNewDeviceGroupScreen } from './groups/AddNewDeviceGroupScreen';
import { AddNewRoomScreen } from './rooms/AddNewRoomScreen';
import { RoomIconScreen } from './rooms/RoomIconScreen';

const Below = () => null;

vi.mock('#/communication/cloud/socket/socket');

const button = (name: string) => page.getByRole('button', { name, exact: true });

async function open(route: typeof ModalRoute.ADD_ROOM | typeof ModalRoute.ADD_DEVICE_GROUP) {
  const home = openTestControls();
  home.addDevice('Sofa', {});
  home.addDevice('Shelf', {});
  home.addDevice('Vacuum', {}, { productId: ProductIds.ZR2 });
  for (const { localDeviceId } of Object.values(home.store.getState().devices))
    home.store.dispatch({
      type: 'devices/updateDevice',
      payload: { localDeviceId, onboardingComplete: true },
    });
  home.addGroup('old', ['Sofa'], { name: 'Evening' });
  home.show(
    <TestScreens
      screens={{
        below: Below,
        [ModalRoute.ADD_ROOM]: AddNewRoomScreen,
        [ModalRoute.ADD_DEVICE_GROUP]: AddNewDeviceGroupScreen,
        [ModalRoute.ROOM_SELECT_ICON]: RoomIconScreen,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate(route);
  return home;
}

test('a new group has devices of one kind and a unique name, and is saved once', async () => {
  const { store } = await open(ModalRoute.ADD_DEVICE_GROUP);
  await page.getByText('Sofa', { exact: true }).click();
  await expect.element(page.getByText('Vacuum')).not.toBeInTheDocument();
  await userEvent.fill(page.getByRole('textbox'), '   ');
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.fill(page.getByRole('textbox'), ' Evening ');
  const save = button('Save').element() as HTMLElement;
  await expect.poll(() => save.ariaDisabled).not.toBe('true');
  save.click();
  save.click();
  await expect
    .poll(() => store.getState().deviceGroups.list.map(({ name, devices }) => [name, devices.length]))
    .toEqual([
      ['Evening', 1],
      ['Evening 2', 1],
    ]);
});

test('choosing an icon keeps what was typed and ticked', async () => {
  const { store } = await open(ModalRoute.ADD_ROOM);
  await userEvent.fill(page.getByRole('textbox'), 'Study');
  await page.getByText('Shelf', { exact: true }).click();
  await page.getByRole('button', { name: 'room_default' }).click();
  await page.getByRole('button', { name: 'room_office' }).click();
  await button('Save').click();
  await expect
    .poll(() => store.getState().rooms.list)
    .toMatchObject([{ name: 'Study', icon: 'room_office', devices: [{ localDeviceId: 'Shelf' }] }]);
});

test('the name of a room can be typed while the keyboard takes half of the page', async () => {
  await open(ModalRoute.ADD_ROOM);
  const name = page.getByRole('textbox');
  await name.click();
  await page.viewport(390, 360);
  await expect.poll(() => Dimensions.get('window').height).toBe(360);
  await userEvent.keyboard('Nursery');
  await expect.element(name).toHaveValue('Nursery');
  await page.viewport(390, 844);
});
