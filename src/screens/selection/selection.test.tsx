/*
 * Runs the selection screens in a real browser, with the app's navigation and store, and checks
 * what they offer and return. Each test gets fresh controls, fills the store, shows an empty
 * editor and opens a picker on top of it. It then clicks like a user, and looks at the callbacks
 * and at the route that is open afterwards.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { ImportEffectScreen } from './ImportEffectScreen';
import { SelectDevicesScreen } from './SelectDevicesScreen';
import {
  SelectColorScreen,
  SelectColorTemperatureScreen,
  SelectScenarioScreen,
  SelectSceneScreen,
} from './SelectTileScreens';

// Vitest moves this call above the imports, so modules that import the socket get the mock from
// the start.
vi.mock('#/communication/cloud/socket/socket');

const screens = {
  // Stands for the screen that opens a picker. It draws nothing, and the tests only look for its
  // name once the picker is closed.
  Editor: () => null,
  [ModalRoute.SELECT_DEVICES]: SelectDevicesScreen,
  [ModalRoute.SELECT_COLOR]: SelectColorScreen,
  [ModalRoute.SELECT_COLOR_TEMPERATURE]: SelectColorTemperatureScreen,
  [ModalRoute.SELECT_SCENE]: SelectSceneScreen,
  [ModalRoute.SELECT_SCENARIO]: SelectScenarioScreen,
  [ModalRoute.IMPORT_EFFECT]: ImportEffectScreen,
};

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

async function openEditor() {
  home.show(<TestScreens screens={screens} />);
  // The navigation gets ready only some time after rendering. A test that navigated earlier would
  // open no picker.
  await expect.poll(() => navigationRef.isReady()).toBe(true);
}

/**
 * Without `exact`, the name would also match longer names that contain "select", in upper or lower
 * case.
 */
const select = page.getByRole('button', { name: 'Select', exact: true });
const close = page.getByRole('button', { name: 'close' });
const openScreen = () => navigationRef.getCurrentRoute()?.name;

describe('a tile picker', () => {
  test('returns the confirmed choice once, and closes only itself', async () => {
    await openEditor();
    const handleSelectColor = vi.fn();
    // An id that belongs to no colour selects nothing. Music Sync, for example, uses 0 for automatic colours.
    const open = () =>
      navigate(ModalRoute.SELECT_COLOR, {
        header: { overline: 'Routine' },
        selectedColor: 0,
        handleSelectColor,
      });
    open();
    await expect.element(select).toBeDisabled();
    await userEvent.click(page.getByRole('button', { name: 'Gold' }));
    await userEvent.click(close);
    await expect.poll(openScreen).toBe('Editor');
    // "Gold" was ticked, but closing the picker isn't a confirmation, so nothing may be returned.
    expect(handleSelectColor).not.toHaveBeenCalled();
    // Opens the picker a second time with the same mock. It hasn't been called yet, so the count
    // below belongs to this round alone.
    open();
    await userEvent.click(page.getByRole('button', { name: 'Blue', exact: true }));
    // The second click must do nothing: the id is returned once, and the editor below stays open.
    await userEvent.dblClick(select);
    expect(handleSelectColor).toHaveBeenCalledExactlyOnceWith(311);
    expect(openScreen()).toBe('Editor');
  });

  const handle = () => {};
  const header = {};
  // The columns are the title, a function that opens the picker, the tiles it must offer, and the
  // tiles it must not.
  test.each<[string, () => void, string[], string[]]>([
    [
      'whites of vintage lamps',
      () =>
        navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, {
          header,
          handleSelectColorTemperature: handle,
          isAllDevicesG95: true,
        }),
      ['Warm', 'Ambient'],
      ['Daylight'],
    ],
    [
      'whites that all lamps have',
      () => navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, { header, handleSelectColorTemperature: handle }),
      ['Ambient', 'Vibrant'],
      ['Warm', 'Daylight'],
    ],
    [
      'scenes of the LED shield',
      () =>
        navigate(ModalRoute.SELECT_SCENE, { header, handleSelectScene: handle, someDevicesLedShield: true }),
      ['Shield'],
      ['White', 'Good morning 10 min.'],
    ],
    [
      'scenes of white lamps',
      () => navigate(ModalRoute.SELECT_SCENE, { header, handleSelectScene: handle }),
      ['White'],
      ['Shield', 'Good morning 10 min.'],
    ],
    [
      'scenes that came with the app for a new effect of the LED shield',
      () => navigate(ModalRoute.IMPORT_EFFECT, { handleSelectScene: handle, someDevicesLedShield: true }),
      ['Fireplace'],
      ['Shield', 'Warm White'],
    ],
    [
      'scenarios of the air purifier',
      () => navigate(ModalRoute.SELECT_SCENARIO, { header, handleSelectScenario: handle }),
      ['Good morning 10 min.'],
      ['White', 'Shield'],
    ],
  ])('offers the %s', async (_, open, offered, missing) => {
    const { effects } = home.store.getState();
    // Both scenes share these fields, so they differ only in the flags `rgb` and `cwww`, by which
    // the pickers tell them apart.
    const own = { colors: ['#ffffff'], commands: '' };
    home.store.dispatch({
      type: 'effects/setEffects',
      payload: [
        ...effects.list,
        { id: 290, label: 'Shield', rgb: true, ...own },
        { id: 291, label: 'White', cwww: true, ...own },
      ],
    });
    await openEditor();
    open();
    const tile = (name: string) => page.getByRole('button', { name, exact: true });
    // The offered tiles come first, because waiting for them proves that the picker is open.
    // Before that, the check for missing tiles would pass on an empty screen.
    for (const name of offered) await expect.element(tile(name)).toBeVisible();
    for (const name of missing) await expect.element(tile(name)).not.toBeInTheDocument();
  });
});

test('devices can be selected by room, group and name, and only those that still exist are returned', async () => {
  for (const name of ['ceiling', 'table', 'sofa', 'floor'])
    home.addDevice(name, {}, { onboardingComplete: true });
  const refs = home.store.getState().devices;
  // The kitchen and the group below share the table lamp, so unticking one also breaks up the
  // other.
  const devices = [refs.ceiling!, refs.table!];
  home.store.dispatch(roomActions.addRoom({ id: 'k', name: 'Kitchen', icon: '', type: 'room', devices }));
  home.addGroup('Evening light', ['table', 'sofa', 'floor']);
  // A group without devices. The last line of this test expects that it is gone from the store by
  // then.
  home.addGroup('Forsaken', []);
  await openEditor();
  const returned: unknown[] = [];
  // All three callbacks push to one list, so the test also checks their order: devices, groups,
  // rooms.
  const collect = (list: readonly { name?: string }[]) => returned.push(list.map(({ name }) => name));
  navigate(ModalRoute.SELECT_DEVICES, {
    header: {},
    handleSelectDevices: collect,
    handleSelectDeviceGroups: collect,
    handleSelectRooms: collect,
  });
  const box = (name: string) => page.getByRole('checkbox', { name, exact: true });
  await expect.element(select).toBeDisabled();
  await userEvent.click(box('Kitchen'));
  await userEvent.click(box('Evening light'));
  // The room has ceiling and table, and the group has table, sofa and floor. Together these are
  // all four devices.
  await expect.element(box('All devices')).toBeChecked();
  await userEvent.click(box('Kitchen'));
  // Unticking the kitchen took the table lamp away, which the group needs. Its other devices, sofa
  // and floor, stay ticked.
  await expect.element(box('Evening light')).not.toBeChecked();
  await expect.element(box('sofa')).toBeChecked();
  await userEvent.click(box('table'));
  await expect.element(box('Evening light')).toBeChecked();
  // Removes a device while it is ticked, after which the picker must neither show nor return it.
  home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'floor' }));
  await expect.element(box('floor')).not.toBeInTheDocument();
  await userEvent.click(select);
  // After the kitchen was unticked, sofa and floor were left. The table lamp was then added at the
  // end, and floor was removed, which leaves sofa and table. The kitchen lacks the ceiling lamp,
  // so the list of rooms is empty.
  expect(returned).toEqual([['sofa', 'table'], ['Evening light'], []]);
  expect(openScreen()).toBe('Editor');
  expect(home.store.getState().deviceGroups.list.map(({ name }) => name)).toEqual(['Evening light']);
});
