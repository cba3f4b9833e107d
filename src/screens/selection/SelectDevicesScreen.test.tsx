import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { SelectDevicesScreen } from './SelectDevicesScreen';

describe('the device picker', () => {
  const checkbox = (name: string) => page.getByRole('checkbox', { name, exact: true });
  const selectButton = page.getByRole('button', { name: 'Select', exact: true });
  const handleSelectDevices = vi.fn();
  const handleSelectDeviceGroups = vi.fn();
  const handleSelectRooms = vi.fn();

  let home: ReturnType<typeof openTestControls>;
  beforeEach(async () => {
    vi.clearAllMocks();
    home = openTestControls();
    for (const name of ['ceiling', 'table', 'sofa', 'floor']) {
      home.addDevice(name, {}, { onboardingComplete: true });
    }
    const kitchenLamps = [createColourLamp('ceiling'), createColourLamp('table')];
    home.store.dispatch(
      roomActions.addRoom({ id: 'kitchen', name: 'Kitchen', icon: '', type: 'room', devices: kitchenLamps }),
    );
    home.addGroup('Evening light', ['table', 'sofa', 'floor']);
    home.addGroup('Empty group', []);

    home.show(
      <TestScreens screens={{ Editor: () => null, [ModalRoute.SELECT_DEVICES]: SelectDevicesScreen }} />,
    );
    await expect.poll(() => navigationRef.isReady()).toBe(true);
    navigate(ModalRoute.SELECT_DEVICES, {
      header: {},
      handleSelectDevices,
      handleSelectDeviceGroups,
      handleSelectRooms,
    });
  });

  it('ticks rooms and groups as long as all their devices are ticked', async () => {
    await userEvent.click(checkbox('Kitchen'));
    await userEvent.click(checkbox('Evening light'));
    await expect.element(checkbox('All devices')).toBeChecked();

    await userEvent.click(checkbox('Kitchen'));
    await expect.element(checkbox('Evening light')).not.toBeChecked(); // because of the table
    await expect.element(checkbox('sofa')).toBeChecked();

    await userEvent.click(checkbox('table'));
    await expect.element(checkbox('Evening light')).toBeChecked();
  });

  it('returns the ticked devices, groups and rooms, without devices removed in the meantime', async () => {
    await expect.element(selectButton).toBeDisabled();
    await userEvent.click(checkbox('Evening light'));
    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'floor' }));
    await expect.element(checkbox('floor')).not.toBeInTheDocument();

    await userEvent.click(selectButton);

    expect(handleSelectDevices.mock.calls).toMatchObject([[[{ name: 'table' }, { name: 'sofa' }]]]);
    expect(handleSelectDeviceGroups.mock.calls).toMatchObject([[[{ name: 'Evening light' }]]]);
    expect(handleSelectRooms.mock.calls).toEqual([[[]]]);
    expect(navigationRef.getCurrentRoute()?.name).toBe('Editor');
  });

  it('removes empty groups from the home', async () => {
    const groupNames = () => home.store.getState().deviceGroups.list.map(({ name }) => name);

    await expect.poll(groupNames).toEqual(['Evening light']);
  });
});
