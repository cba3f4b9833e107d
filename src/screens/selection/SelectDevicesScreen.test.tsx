/*
 * Runs the device picker in a browser against a small home and checks which rows it ticks, unticks
 * and disables, and what it hands back. Before each test, a new home is filled and shown with an
 * editor screen. The test then opens the picker through openPicker, clicks rows by name and reads
 * them back by state. Rows change some time after a click, so expectations about them poll until
 * they hold.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { createRoom } from '#/devices/testing/records';
import { button } from '#/ui/testing/button';
import type { ChoiceRules } from './deviceChoice';
import { SelectDevicesScreen } from './SelectDevicesScreen';

/**
 * Without the exact match, "Kitchen" would also find "kitchen lamp", because names are otherwise
 * compared as case-insensitive substrings.
 */
const checkbox = (name: string) => page.getByRole('checkbox', { name, exact: true });
const namesOf = (records: { name?: string }[]) => records.map(({ name }) => name);

/** Opens the picker, and returns a list to which the names of all selected devices, groups and rooms will be added. */
function openPicker(rules: ChoiceRules = {}) {
  // Each handler call adds one entry, so the list also records the order of the calls. It is still
  // empty when it is returned.
  const selected: object[] = [];
  navigate(ModalRoute.SELECT_DEVICES, {
    header: {},
    handleSelectDevices: (devices) => selected.push({ devices: namesOf(devices) }),
    handleSelectDeviceGroups: (groups) => selected.push({ groups: namesOf(groups) }),
    handleSelectRooms: (rooms) => selected.push({ rooms: namesOf(rooms) }),
    ...rules,
  });
  return selected;
}

describe('the device picker for a kitchen with one lamp and a group of two others', () => {
  let home: TestControls;
  beforeEach(async () => {
    home = openTestControls();
    home.store.dispatch(roomActions.addRoom(createRoom('Kitchen', [home.addDevice('kitchen lamp', {})])));
    home.addDevice('table lamp', {});
    home.addDevice('sofa lamp', {});
    home.addGroup('Group', ['table lamp', 'sofa lamp']);
    // Editor lies beneath the picker, so that there is a screen to return to when the picker
    // closes.
    await showScreens(home, { Editor: null, [ModalRoute.SELECT_DEVICES]: <SelectDevicesScreen /> });
  });

  it('ticks all rows with "All devices"', async () => {
    // The order counts, because toEqual compares it with the order on the screen. The titles
    // between the rows aren't checkboxes, so they are missing here.
    const rows = ['Kitchen', 'All devices', 'Group', 'kitchen lamp', 'table lamp', 'sofa lamp'];
    openPicker();
    await expect.poll(() => getRows({ checked: false })).toEqual(rows);

    await checkbox('All devices').click();

    await expect.poll(() => getRows({ checked: true })).toEqual(rows);
  });

  it('unticks only "All devices" and the group together with a lamp of the group', async () => {
    openPicker();
    await checkbox('All devices').click();

    await checkbox('table lamp').click();

    const unticked = ['All devices', 'Group', 'table lamp'];
    await expect.poll(() => getRows({ checked: false })).toEqual(unticked);
  });

  it('disables a device that is already used in another task, together with its group', async () => {
    openPicker({ alreadyTaskedDevices: ['sofa lamp'] });

    // "All devices" isn't in this list, because the picker never disables that row.
    await expect.poll(() => getRows({ disabled: true })).toEqual(['Group', 'sofa lamp']);
  });

  it('returns the ticked devices, groups and rooms', async () => {
    const selected = openPicker();
    await expect.element(button('Select')).toBeDisabled();
    await checkbox('Kitchen').click();
    await checkbox('Group').click();

    await button('Select').click();

    // The kitchen adds one lamp and the group two, which makes three devices. Comparing the whole
    // list also proves that each handler was called once, and in this order.
    expect(selected).toEqual([
      { devices: ['kitchen lamp', 'table lamp', 'sofa lamp'] },
      { groups: ['Group'] },
      { rooms: ['Kitchen'] },
    ]);
    expect(getOpenScreen()).toBe('Editor');
  });

  it('doesn’t return a ticked device that has been removed from the home', async () => {
    const selected = openPicker();
    await checkbox('table lamp').click();
    await checkbox('sofa lamp').click();
    // The lamp is removed after it was ticked, so the picker's own state still contains it.
    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'sofa lamp' }));
    await expect.element(checkbox('sofa lamp')).not.toBeInTheDocument();

    await button('Select').click();

    // The group is returned although only its lamps were clicked. The handler for rooms is called
    // even with nothing to return.
    expect(selected).toEqual([{ devices: ['table lamp'] }, { groups: ['Group'] }, { rooms: [] }]);
  });

  // Groups normally disappear with their last device, so an empty group is a leftover.
  it('removes empty groups from the home when it opens', async () => {
    // Reads the store instead of the rows, because the picker shows no row for an empty group
    // anyway.
    const groupNames = () => namesOf(home.store.getState().deviceGroups.list);
    home.addGroup('Empty group', []);
    // Proves that the empty group exists first. Otherwise, the last expectation could hold without
    // any removal.
    expect(groupNames()).toEqual(['Group', 'Empty group']);

    openPicker();

    await expect.poll(groupNames).toEqual(['Group']);
  });
});

/** Returns the texts of the rows that are in this state. */
function getRows(state: { checked?: boolean; disabled?: boolean }) {
  // This takes the rows as they are at this moment, without waiting, so callers wrap it in a poll.
  const rows = page.getByRole('checkbox', state).elements();
  return rows.map(({ textContent }) => textContent);
}
