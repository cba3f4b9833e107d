import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { sleep } from '#/core/time';
import { deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import {
  closingScreens,
  generalScreens,
  getFrontScreen,
  getOpenScreens,
  lastingScreens,
  openScreen,
} from '../testing/openScreen';
import { effect, purifier, type RecordKind, removals, vacuum } from '../testing/sampleHome';

/*
 * These tests open every screen of the app, in a home with one record of each kind: a room, a group, a routine and so on.
 * Many screens belong to one of these records, which another phone can remove.
 */

const consoleError = vi.spyOn(console, 'error');
beforeEach(() => {
  consoleError.mockClear();
});

test.each(generalScreens)('%s opens', async (name) => {
  await openScreen(name);

  expect(consoleError).not.toHaveBeenCalled();
});

// Such as a device's settings.
test.each(closingScreens)('%s closes if another phone removes its %s', (name, record, screenBelow) =>
  expectAfterRemoval(name, record, screenBelow),
);

// Such as the editor of an automation's trigger.
test.each(lastingScreens)(
  '%s stays open if another phone removes its %s, so that changes can be saved',
  (name, record) => expectAfterRemoval(name, record, name),
);

/**
 * Opens a screen, removes its record, and expects that the user then sees the given screen. The removal must not make the
 * opened screen change the home or send commands.
 */
async function expectAfterRemoval(name: RouteName, record: RecordKind, visibleScreen: RouteName) {
  const { store, takeSent } = await openScreen(name);
  takeSent();

  store.dispatch(removals[record]());
  const { settingsSync, app, ...homeAfterRemoval } = store.getState(); // the sync may still change these two
  await expect.poll(getFrontScreen).toBe(visibleScreen);
  await sleep(50); // until everything that reacts to the removal has done so

  expect(getFrontScreen()).toBe(visibleScreen);
  expect(store.getState(), 'changes by the screen').toMatchObject(homeAfterRemoval);
  expect(takeSent(), 'commands to devices').toEqual([]);
  expect(consoleError).not.toHaveBeenCalled();
}

test('an editor keeps the user’s changes if the device from which it was opened is removed', async () => {
  const { store } = await openScreen(RoomRoute.DEVICE_DETAILS);
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id, localDeviceId: vacuum.localDeviceId });
  const nameField = page.getByRole('textbox').first();
  await nameField.fill('Embers');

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

test('the note for a new purifier closes when the purifier is removed', async () => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  const { localDeviceId } = purifier;
  store.dispatch(deviceActions.clearReminders({ localDeviceId })); // as if the user had never seen the note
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

  await expect.poll(getFrontScreen).toBe(RoomRoute.DEVICES);
});
