import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { openScreen, openScreens, screensWithoutSubject, screensWithSubject } from '../testing/openScreen';
import { effect, purifier, removals, vacuum } from '../testing/sampleHome';

const consoleError = vi.spyOn(console, 'error');
beforeEach(() => {
  consoleError.mockClear(); // not returned: Vitest would call it as a clean-up function
});

test.each(screensWithoutSubject)('%s opens', async (name) => {
  await openScreen(name);

  expect(consoleError).not.toHaveBeenCalled();
});

test.each(screensWithSubject)(
  '$name handles the removal of its $subject by another phone',
  async ({ name, subject, screenAfterRemoval }) => {
    const { store, takeSent } = await openScreen(name);
    takeSent();

    store.dispatch(removals[subject]());
    const { settingsSync: _, app: __, ...stateAfterRemoval } = store.getState();
    await expect.poll(() => openScreens().at(-1)).toBe(screenAfterRemoval);
    // Waits until everything that reacts to the removal has done so.
    await new Promise((resolve) => setTimeout(resolve, 50));

    expect(openScreens().at(-1)).toBe(screenAfterRemoval);
    expect(store.getState(), 'the screen has changed something else').toMatchObject(stateAfterRemoval);
    expect(takeSent()).toEqual([]);
    expect(consoleError).not.toHaveBeenCalled();
  },
);

test('an editor stays open with its changes when the device that it was opened from is removed', async () => {
  const { store } = await openScreen(RoomRoute.DEVICE_DETAILS);
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id, localDeviceId: vacuum.localDeviceId });
  const nameField = page.getByRole('textbox').first();
  await nameField.fill('Embers');

  store.dispatch(removals.vacuum());

  await expect.poll(openScreens).not.toContain(RoomRoute.DEVICE_DETAILS);
  expect(openScreens().at(-1)).toBe(ModalRoute.EDIT_EFFECT);
  await expect.element(nameField).toHaveValue('Embers');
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
  const { updateDeviceWithoutSync } = deviceActions;
  store.dispatch(updateDeviceWithoutSync({ localDeviceId, separateDeviceEnabled: true }));
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId, deviceType: DeviceTypes.LIGHT });
  await expect.element(page.getByRole('slider').first()).toBeVisible();

  store.dispatch(updateDeviceWithoutSync({ localDeviceId, separateDeviceEnabled: false }));

  await expect.poll(() => openScreens().at(-1)).toBe(RoomRoute.DEVICES);
});
