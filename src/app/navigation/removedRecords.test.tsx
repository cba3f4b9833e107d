/*
 * Removes records from the store while screens show them, and checks which screen is in front
 * afterwards. The screens come from `everyScreen`; those with a record are split by `staysOpen`
 * and go through `expectAfterRemoval`, which also checks that the screen has changed, sent and
 * logged nothing in response. The separate tests below cover stacked screens, dialogs and a
 * purifier's light. `getAllScreens` walks the navigation state for the case in which a covered
 * screen has to disappear.
 */
import { describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { getOpenScreen } from '#/control/testing/showScreens';
import { navigate, navigationRef, type RouteName } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { sleep } from '#/core/time';
import { deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { everyScreen, openingOf } from '../testing/openings';
import { openScreen, untilHeadingFocused } from '../testing/openScreen';
import { effect, lamp, purifier, type RecordKind, removals, vacuum } from '../testing/sampleHome';

// Another phone can remove a device, a room or another record while the user is looking at it.

describe('if another phone removes the record of a screen', () => {
  // Filters and maps in one pass: a screen without a record yields an empty array and vanishes,
  // any other yields one entry, whose `record` is then certain to be set.
  const screensWithRecord = everyScreen.flatMap((name) => {
    const { record, staysOpen } = openingOf(name);
    return record ? [{ name, record, staysOpen }] : [];
  });

  // A screen whose `staysOpen` is false or not set belongs here. Whichever one closes, the list of
  // devices must be in front afterwards.
  test.each(screensWithRecord.filter(({ staysOpen }) => !staysOpen))(
    '$name closes without its $record',
    async ({ name, record }) => expectAfterRemoval(await openScreen(name), record, RoomRoute.DEVICES),
  );

  test.each(screensWithRecord.filter(({ staysOpen }) => staysOpen))(
    '$name stays open without its $record, because the changes can still be saved',
    async ({ name, record }) => expectAfterRemoval(await openScreen(name), record, name),
  );

  test('a screen without a record stays open below the one that closes', async () => {
    const home = await openScreen(ModalRoute.MUSIC_SYNC);
    navigate(ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT, { device: lamp });
    // The lamp's screen must be in front before the removal. Otherwise the final check, which
    // expects MUSIC_SYNC, would pass without anything having closed.
    await expect.poll(getOpenScreen).toBe(ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT);
    await untilHeadingFocused();

    await expectAfterRemoval(home, 'lamp', ModalRoute.MUSIC_SYNC);
  });

  async function expectAfterRemoval(
    { store, takeSent, logError }: Awaited<ReturnType<typeof openScreen>>,
    record: RecordKind,
    visibleScreen: RouteName,
  ) {
    // Discards what was sent while the screen opened, so that the check at the end sees only what
    // the removal causes.
    takeSent();

    store.dispatch(removals[record]());
    // Taken after the dispatch, so that the removal itself is part of the expected state and only
    // later changes count as a difference.
    const stateAfterRemoval = store.getState();
    await expect.poll(getOpenScreen).toBe(visibleScreen);
    await sleep(50); // until everything that reacts to the removal has done so

    // The poll above stops at the first match, and for a screen that stays open it matches at
    // once. Only this second look notices a screen that closes late, or one that closes too many.
    expect(getOpenScreen()).toBe(visibleScreen);
    // Only the sync may change anything. The screen must not, for example by saving the removed record again.
    const changedBySync = { settingsSync: expect.anything(), app: expect.anything() };
    // The later spread replaces two slices with matchers that accept any value except null and
    // undefined. All other slices must equal the state right after the removal.
    expect(store.getState()).toEqual({ ...stateAfterRemoval, ...changedBySync });
    expect(takeSent(), 'commands to devices').toEqual([]);
    expect(logError).not.toHaveBeenCalled();
  }
});

test('the editor of an effect keeps its changes if it was opened from a removed device', async () => {
  const { store } = await openScreen(RoomRoute.DEVICE_DETAILS); // of the vacuum
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id, localDeviceId: vacuum.localDeviceId });
  const nameField = page.getByRole('textbox').first();
  await nameField.fill('Embers');
  expect(getAllScreens()).toContain(RoomRoute.DEVICE_DETAILS); // behind the editor

  store.dispatch(removals.vacuum());

  // Waits for the removal to reach the navigation. The editor and its text were there before, so
  // checking them earlier would show nothing.
  await expect.poll(getAllScreens).not.toContain(RoomRoute.DEVICE_DETAILS);
  expect(getOpenScreen()).toBe(ModalRoute.EDIT_EFFECT);
  await expect.element(nameField).toHaveValue('Embers');
});

test('the confirmation of a removal closes together with its screen', async () => {
  const { store } = await openScreen(DeviceSettingsRoute.VACUUM_SETTINGS);
  await userEvent.click(page.getByText('Remove device'));
  // Without this wait, the last check would also pass for a dialog that never opened.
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
  // Uses the purifier's own id; `deviceType` asks for its light, which the update above has made a
  // separate device.
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId, deviceType: DeviceTypes.LIGHT });
  await expect.element(page.getByRole('slider').first()).toBeVisible();

  store.dispatch(updateDeviceWithoutSync({ localDeviceId, separateDeviceEnabled: false }));

  await expect.poll(getOpenScreen).toBe(RoomRoute.DEVICES);
});

/**
 * The part of a navigation state that `getAllScreens` reads. A route that contains a navigator can
 * carry that navigator's state, to any depth.
 */
interface Navigator {
  routes: readonly { name: string; state?: Navigator | undefined }[];
}

/** Returns the names of all screens, including those behind the visible one and the screens within a tab. */
function getAllScreens({ routes }: Navigator = navigationRef.getRootState()!): string[] {
  // A route with a nested state is replaced by the routes inside it, so its own name is left out:
  // a tab route holding A and B, followed by an editor, gives A, B and the editor. A route without
  // a state counts as a screen itself.
  return routes.flatMap(({ name, state }) => (state ? getAllScreens(state) : name));
}
