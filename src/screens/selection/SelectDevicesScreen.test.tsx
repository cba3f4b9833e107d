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
    // The kitchen has the ceiling and the table lamp. The evening light has the table, sofa and floor lamps.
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

  it('ticks a room or group with all its devices, and unticks it if one of them is unticked', async () => {
    await userEvent.click(checkbox('Kitchen'));
    await userEvent.click(checkbox('Evening light'));
    await expect.element(checkbox('All devices')).toBeChecked();

    await userEvent.click(checkbox('Kitchen'));
    await expect.element(checkbox('Evening light')).not.toBeChecked(); // the table lamp is no longer ticked
    await expect.element(checkbox('sofa')).toBeChecked();

    await userEvent.click(checkbox('table'));
    await expect.element(checkbox('Evening light')).toBeChecked(); // all its lamps are ticked again
  });

  it('returns the ticked devices, groups and rooms, without devices removed in the meantime', async () => {
    await expect.element(selectButton).toBeDisabled();
    await userEvent.click(checkbox('Evening light'));
    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'floor' }));
    await expect.element(checkbox('floor')).not.toBeInTheDocument();

    await userEvent.click(selectButton);

    const named = (name: string) => expect.objectContaining({ name });
    expect(handleSelectDevices).toHaveBeenCalledExactlyOnceWith([named('table'), named('sofa')]);
    expect(handleSelectDeviceGroups).toHaveBeenCalledExactlyOnceWith([named('Evening light')]);
    expect(handleSelectRooms).toHaveBeenCalledExactlyOnceWith([]);
    expect(navigationRef.getCurrentRoute()?.name).toBe('Editor');
  });

  it('removes empty groups from the home when it opens', async () => {
    const groupNames = () => home.store.getState().deviceGroups.list.map(({ name }) => name);

    await expect.poll(groupNames).toEqual(['Evening light']);
  });
});
