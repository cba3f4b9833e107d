/*
 * Changes the store while a screen is open and checks what closes and what stays. Each test opens
 * a screen, brings up the editor, dialog or light that it is about, dispatches a removal or an
 * update, and waits for the result. The check before each dispatch matters: without it, a test for
 * closing could pass although nothing had opened.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getFrontScreen, getOpenScreens, openScreen } from '../testing/openScreen';
import { effect, purifier, removals, vacuum } from '../testing/sampleHome';

// Another phone can remove a device while the user is looking at it. `everyScreen.test.tsx` checks which screens close.

test('the editor of an effect keeps its changes if it was opened from a removed device', async () => {
  const { store } = await openScreen(RoomRoute.DEVICE_DETAILS); // of the vacuum
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id, localDeviceId: vacuum.localDeviceId });
  const nameField = page.getByRole('textbox').first();
  await nameField.fill('Embers');
  // Proves that the details are still open behind the editor. Otherwise the wait for their
  // disappearance would prove nothing.
  expect(getOpenScreens()).toContain(RoomRoute.DEVICE_DETAILS);

  store.dispatch(removals.vacuum());

  // Has to come first: the editor is in front and holds its text even before the removal takes
  // effect, so the two checks below mean something only afterwards.
  await expect.poll(getOpenScreens).not.toContain(RoomRoute.DEVICE_DETAILS);
  expect(getFrontScreen()).toBe(ModalRoute.EDIT_EFFECT);
  await expect.element(nameField).toHaveValue('Embers');
});

test('the confirmation of a removal closes together with its screen', async () => {
  const { store } = await openScreen(DeviceSettingsRoute.VACUUM_SETTINGS);
  await userEvent.click(page.getByText('Remove device'));
  await expect.element(page.getByRole('alertdialog')).toBeVisible();

  store.dispatch(removals.vacuum());

  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
});

test('the guide for a new purifier closes when the purifier is removed', async () => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  const { localDeviceId } = purifier;
  const reminderId = 'airPuvraOperationGuide';
  // The guide is expected once its reminder is unread and the purifier's details are open.
  store.dispatch(deviceActions.markReminderAsUnread({ localDeviceId, reminderId }));
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
  const guide = page.getByRole('dialog');
  await expect.element(guide).toBeVisible();

  store.dispatch(removals.purifier());

  await expect.element(guide).not.toBeInTheDocument();
});

// In the settings of a purifier, users choose whether its light appears as a separate device.
test('the screen for a purifier’s light closes when the light is no longer a separate device', async () => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  const { localDeviceId } = purifier;
  const { updateDeviceWithoutSync } = deviceActions;
  store.dispatch(updateDeviceWithoutSync({ localDeviceId, separateDeviceEnabled: true }));
  // The light has no id of its own here. It's addressed by the purifier's id, and `deviceType`
  // asks for the light.
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId, deviceType: DeviceTypes.LIGHT });
  await expect.element(page.getByRole('slider').first()).toBeVisible();

  store.dispatch(updateDeviceWithoutSync({ localDeviceId, separateDeviceEnabled: false }));

  // The purifier itself is still in the store. Only its flag has changed, and that alone must lead
  // back to the list.
  await expect.poll(getFrontScreen).toBe(RoomRoute.DEVICES);
});
