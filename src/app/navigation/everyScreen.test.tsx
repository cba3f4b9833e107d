import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute, RoomRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { effect, purifier, removals, vacuum } from '../testing/furnishedHome';
import { everyScreen, openingOf, openScreen, openScreens } from '../testing/openScreen';

vi.mock('#/communication/cloud/socket/socket');

const complain = vi.spyOn(console, 'error');
beforeEach(() => {
  complain.mockClear(); // not answered: it would be called in the end
});

/** The screen with those that led to it, the first one first. */
function wayTo(name: RouteName): RouteName[] {
  const { from } = openingOf(name);
  return [...(from ? wayTo(from) : []), name];
}

const subjectsOnTheWay = everyScreen.map((name) => {
  const way = wayTo(name);
  const place = way.findIndex((screen) => openingOf(screen).about);
  return { name, way, place, ...openingOf(way[place] ?? name) };
});

test.each(subjectsOnTheWay.filter(({ about }) => !about))('$name opens', async ({ name }) => {
  await openScreen(name);
  expect(complain).not.toHaveBeenCalled();
});

test.each(subjectsOnTheWay.filter(({ about }) => about))(
  '$name has no $about any more when another phone removes it',
  async ({ name, way, place, about, staysOpen }) => {
    const { store, takeSent } = await openScreen(name);
    takeSent();
    store.dispatch(removals[about!]());
    const { settingsSync: _, app: __, ...left } = store.getState();
    const front = staysOpen ? name : (way[place - 1] ?? RoomRoute.DEVICES);
    await expect.poll(() => openScreens().at(-1)).toBe(front);
    // What reacts to the removal has done so by now.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(openScreens().at(-1)).toBe(front);
    expect(store.getState()).toMatchObject(left);
    expect(takeSent()).toEqual([]);
    expect(complain).not.toHaveBeenCalled();
  },
);

test('an editor stays with what was made in it, while the device that it was opened from goes', async () => {
  const { store } = await openScreen(RoomRoute.DEVICE_DETAILS);
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id, localDeviceId: vacuum.localDeviceId });
  await page.getByRole('textbox').first().fill('Embers');
  store.dispatch(removals.vacuum());
  await expect.poll(openScreens).not.toContain(RoomRoute.DEVICE_DETAILS);
  expect(openScreens().at(-1)).toBe(ModalRoute.EDIT_EFFECT);
  await expect.element(page.getByRole('textbox').first()).toHaveValue('Embers');
});

test('the question before a removal closes with the screen that asked it', async () => {
  const { store } = await openScreen(DeviceSettingsRoute.VACUUM_SETTINGS);
  await userEvent.click(page.getByText('Remove device'));
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  store.dispatch(removals.vacuum());
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
});

test('the note for a new purifier closes with it', async () => {
  const { store } = await openScreen(RoomRoute.DEVICES);
  const { localDeviceId } = purifier;
  store.dispatch(deviceActions.clearReminders({ localDeviceId }));
  navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
  const note = page.getByRole('dialog');
  await expect.element(note).toBeVisible();
  store.dispatch(removals.purifier());
  await expect.element(note).not.toBeInTheDocument();
});

test('the light of a purifier closes when it is no device of its own any more', async () => {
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
