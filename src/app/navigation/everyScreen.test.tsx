import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { everyScreen, openingOf, openScreen, openScreens } from '../testing/openScreen';
import { effect, purifier, removals, vacuum } from '../testing/sampleHome';

vi.mock('#/communication/cloud/socket/socket');

const consoleError = vi.spyOn(console, 'error');
beforeEach(() => {
  consoleError.mockClear(); // not returned: Vitest would call it as a clean-up function
});

/** Returns the screens to open one after the other, up to and including this one. */
function getPathTo(name: RouteName): RouteName[] {
  const { from } = openingOf(name);
  return [...(from ? getPathTo(from) : []), name];
}

const screenPaths = everyScreen.map((name) => {
  const path = getPathTo(name);
  const index = path.findIndex((screen) => openingOf(screen).subject);
  return { name, path, index, ...openingOf(path[index] ?? name) };
});

test.each(screenPaths.filter(({ subject }) => !subject))('$name opens', async ({ name }) => {
  await openScreen(name);
  expect(consoleError).not.toHaveBeenCalled();
});

test.each(screenPaths.filter(({ subject }) => subject))(
  '$name handles the removal of its $subject by another phone',
  async ({ name, path, index, subject, staysOpen }) => {
    const { store, takeSent } = await openScreen(name);
    takeSent();
    store.dispatch(removals[subject!]());
    const { settingsSync: _, app: __, ...remaining } = store.getState();
    const expectedScreen = staysOpen ? name : (path[index - 1] ?? RoomRoute.DEVICES);
    await expect.poll(() => openScreens().at(-1)).toBe(expectedScreen);
    // Waits until everything that reacts to the removal has done so.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(openScreens().at(-1)).toBe(expectedScreen);
    expect(store.getState()).toMatchObject(remaining);
    expect(takeSent()).toEqual([]);
    expect(consoleError).not.toHaveBeenCalled();
  },
);

test('an editor stays open with its changes when the device that it was opened from is removed', async () => {
  const { store } = await openScreen(RoomRoute.DEVICE_DETAILS);
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id, localDeviceId: vacuum.localDeviceId });
  await page.getByRole('textbox').first().fill('Embers');
  store.dispatch(removals.vacuum());
  await expect.poll(openScreens).not.toContain(RoomRoute.DEVICE_DETAILS);
  expect(openScreens().at(-1)).toBe(ModalRoute.EDIT_EFFECT);
  await expect.element(page.getByRole('textbox').first()).toHaveValue('Embers');
});

test('the confirmation of a removal closes together with its screen', async () => {
  const { store } = await openScreen(DeviceSettingsRoute.VACUUM_SETTINGS);
  await userEvent.click(page.getByText('Remove device'));
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  store.dispatch(removals.vacuum());
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
});

test('the note for a new purifier closes when the purifier is removed', async () => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  const { localDeviceId } = purifier;
  store.dispatch(deviceActions.clearReminders({ localDeviceId }));
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
  const note = page.getByRole('dialog');
  await expect.element(note).toBeVisible();
  store.dispatch(removals.purifier());
  await expect.element(note).not.toBeInTheDocument();
});

test('the screen for a purifier’s light closes when the light is no longer a separate device', async () => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  const { localDeviceId } = purifier;
  const separate = (separateDeviceEnabled: boolean) =>
    store.dispatch(deviceActions.updateDeviceWithoutSync({ localDeviceId, separateDeviceEnabled }));
  separate(true);
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId, deviceType: DeviceTypes.LIGHT });
  await expect.element(page.getByRole('slider').first()).toBeVisible();
  separate(false);
  await expect.poll(() => openScreens().at(-1)).toBe(RoomRoute.DEVICES);
});
