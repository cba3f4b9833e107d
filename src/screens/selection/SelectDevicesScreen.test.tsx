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
    addRoom('Kitchen', ['ceiling', 'table']);
    home.addGroup('Evening light', ['table', 'sofa', 'floor']);

    home.show(
      <TestScreens screens={{ Editor: () => null, [ModalRoute.SELECT_DEVICES]: SelectDevicesScreen }} />,
    );
    await expect.poll(() => navigationRef.isReady()).toBe(true);
  });

  it('ticks "All devices" as soon as all lamps are ticked', async () => {
    openPicker();

    await userEvent.click(checkbox('Kitchen')); // ceiling, table
    await userEvent.click(checkbox('Evening light')); // table, sofa, floor

    await expect.element(checkbox('All devices')).toBeChecked();
  });

  it('ticks a group only while all its lamps are ticked', async () => {
    openPicker();
    await userEvent.click(checkbox('Kitchen')); // ceiling, table
    await userEvent.click(checkbox('Evening light')); // table, sofa, floor

    await userEvent.click(checkbox('Kitchen')); // unticks the ceiling and the table
    await expect.element(checkbox('Evening light')).not.toBeChecked();
    await expect.element(checkbox('sofa')).toBeChecked();

    await userEvent.click(checkbox('table'));
    await expect.element(checkbox('Evening light')).toBeChecked();
  });

  it('returns the ticked devices, groups and rooms, without devices removed in the meantime', async () => {
    openPicker();
    await expect.element(selectButton).toBeDisabled();
    await userEvent.click(checkbox('Evening light')); // table, sofa, floor
    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'floor' }));
    await expect.element(checkbox('floor')).not.toBeInTheDocument();

    await userEvent.click(selectButton);

    const named = (name: string) => expect.objectContaining({ name });
    expect(handleSelectDevices).toHaveBeenCalledExactlyOnceWith([named('table'), named('sofa')]);
    expect(handleSelectDeviceGroups).toHaveBeenCalledExactlyOnceWith([named('Evening light')]);
    expect(handleSelectRooms).toHaveBeenCalledExactlyOnceWith([]);
    expect(navigationRef.getCurrentRoute()?.name).toBe('Editor');
  });

  // Groups normally disappear with their last device, so an empty group is a leftover.
  it('removes empty groups from the home when it opens', async () => {
    const groupNames = () => home.store.getState().deviceGroups.list.map(({ name }) => name);
    home.addGroup('Empty group', []);
    expect(groupNames()).toEqual(['Evening light', 'Empty group']);

    openPicker();

    await expect.poll(groupNames).toEqual(['Evening light']);
  });

  function addRoom(name: string, lamps: string[]) {
    const devices = lamps.map((lamp) => createColourLamp(lamp));
    home.store.dispatch(roomActions.addRoom({ id: name, name, icon: '', type: 'room', devices }));
  }

  function openPicker() {
    navigate(ModalRoute.SELECT_DEVICES, {
      header: {}, // without extra texts
      handleSelectDevices,
      handleSelectDeviceGroups,
      handleSelectRooms,
    });
  }
});
