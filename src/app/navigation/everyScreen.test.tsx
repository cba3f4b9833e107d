import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { sleep } from '#/core/time';
import { deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { everyScreen, openingOf } from '../testing/openings';
import { getFrontScreen, getOpenScreens, openScreen } from '../testing/openScreen';
import { effect, purifier, removals, vacuum } from '../testing/sampleHome';

/*
 * These tests open every screen on an upright phone, in English. Many screens belong to a device, a room or another record.
 * Another phone can remove this record while the user is looking at the screen.
 */

const screensWithRecord = everyScreen.filter((name) => openingOf(name).record);

test.each(everyScreen.filter((name) => !screensWithRecord.includes(name)))(
  '%s opens without errors',
  async (name) => {
    await openScreen(name); // fails if the app logs an error
  },
);

test.each(screensWithRecord.filter((name) => !openingOf(name).staysOpen))(
  '%s opens without errors, and closes if another phone removes its record',
  async (name) => {
    const { screenBelow = RoomRoute.DEVICES } = openingOf(name);
    await expectAfterRemoval(name, screenBelow);
  },
);

test.each(screensWithRecord.filter((name) => openingOf(name).staysOpen))(
  '%s opens without errors, and stays open if another phone removes its record, because its changes can still be saved',
  async (name) => {
    await expectAfterRemoval(name, name);
  },
);

async function expectAfterRemoval(name: RouteName, visibleScreen: RouteName): Promise<void> {
  const { store, takeSent, logError } = await openScreen(name);
  takeSent();

  store.dispatch(removals[openingOf(name).record!]());
  const stateAfterRemoval = store.getState();
  await expect.poll(getFrontScreen).toBe(visibleScreen);
  await sleep(50); // until everything that reacts to the removal has done so

  expect(getFrontScreen()).toBe(visibleScreen);
  // Only the sync may change anything. The screen must not, for example by saving the removed record again.
  const changedBySync = { settingsSync: expect.anything(), app: expect.anything() };
  expect(store.getState()).toEqual({ ...stateAfterRemoval, ...changedBySync });
  expect(takeSent(), 'commands to devices').toEqual([]);
  expect(logError).not.toHaveBeenCalled();
}

test('the editor of an effect keeps its changes if it was opened from a removed device', async () => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: vacuum.localDeviceId });
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id, localDeviceId: vacuum.localDeviceId });
  const nameField = page.getByRole('textbox').first();
  await nameField.fill('Embers');
  expect(getOpenScreens()).toContain(RoomRoute.DEVICE_DETAILS);

  store.dispatch(removals.vacuum());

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
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId, deviceType: DeviceTypes.LIGHT });
  await expect.element(page.getByRole('slider').first()).toBeVisible();

  store.dispatch(updateDeviceWithoutSync({ localDeviceId, separateDeviceEnabled: false }));

  await expect.poll(getFrontScreen).toBe(RoomRoute.DEVICES);
});
