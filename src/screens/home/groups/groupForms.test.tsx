import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { button } from '#/ui/testing/button';
import { AddNewDeviceGroupScreen } from './AddNewDeviceGroupScreen';
import { EditDeviceGroupScreen } from './EditDeviceGroupScreen';

const checkbox = (name: string) => page.getByRole('checkbox', { name });
const nameField = page.getByRole('textbox');

let home: TestControls;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('Sofa lamp', {});
  home.addDevice('Shelf lamp', {});
  home.addDevice('Vacuum', {}, { productId: ProductIds.ZR2 });
  await showScreens(home, {
    Home: null,
    [ModalRoute.ADD_DEVICE_GROUP]: <AddNewDeviceGroupScreen />,
    [ModalRoute.EDIT_DEVICE_GROUP]: <EditDeviceGroupScreen />,
  });
});

const storedGroups = () => home.store.getState().deviceGroups.list;

describe('the form for a new group', () => {
  beforeEach(() => navigate(ModalRoute.ADD_DEVICE_GROUP));

  it('offers only devices of one kind as soon as one is ticked', async () => {
    await expect.element(checkbox('Vacuum')).toBeVisible();

    await checkbox('Sofa lamp').click();

    await expect.element(checkbox('Shelf lamp')).toBeVisible();
    await expect.element(checkbox('Vacuum')).not.toBeInTheDocument();
  });

  it('can’t be saved without a name', async () => {
    await checkbox('Sofa lamp').click();
    await nameField.fill('Reading');
    await expect.element(button('Save')).toBeEnabled();

    await nameField.fill('   ');

    await expect.element(button('Save')).toBeDisabled();
  });

  it('gives a group another name if its name is taken', async () => {
    home.addGroup('Evening', ['Sofa lamp']);
    await checkbox('Sofa lamp').click();
    await nameField.fill(' Evening '); // spaces around the name are ignored

    await button('Save').click();

    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening' }, { name: 'Evening 2' }]);
  });

  it('saves the group once, even after a double click', async () => {
    await checkbox('Sofa lamp').click();
    await nameField.fill('Reading');
    await expect.element(button('Save')).toBeEnabled();
    const saveButton = button('Save').element() as HTMLElement;

    saveButton.click();
    saveButton.click();
    await expect.poll(getOpenScreen).toBe('Home'); // the form closes after saving

    expect(storedGroups()).toMatchObject([{ name: 'Reading', devices: [{ localDeviceId: 'Sofa lamp' }] }]);
  });
});

describe('the form for an existing group', () => {
  beforeEach(() => {
    home.addGroup('group', ['Sofa lamp'], { temp_fade: { in: 0, out: 200 } });
    navigate(ModalRoute.EDIT_DEVICE_GROUP, { id: 'group' });
  });

  it('keeps the fade times of the group, which it doesn’t show', async () => {
    await nameField.fill('Evening');

    await button('Save').click();

    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening', temp_fade: { in: 0, out: 200 } }]);
  });

  it('doesn’t add a ticked lamp that has been removed from the home', async () => {
    await nameField.fill('Evening');
    await checkbox('Shelf lamp').click();
    home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'Shelf lamp' }));

    await button('Save').click();

    const onlySofaLamp = [{ localDeviceId: 'Sofa lamp' }];
    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening', devices: onlySofaLamp }]);
  });
});
