import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { getRooms } from '#/devices/roomsSlice';
import { takeRequests } from '../testing/requests';
import { button, enterSeconds, getShownTexts, openAppWithSettings } from './testing/settingsScreens';

describe('the settings of a lamp', () => {
  let home: Awaited<ReturnType<typeof openAppWithSettings>>;
  beforeEach(async () => {
    home = await openAppWithSettings();
    home.addDevice('lamp', { fade: { in: 0, out: 0 } }, { firmwareVersion: '9.0.0' }); // older ones can't fade
    home.openLampSettings('lamp');
  });

  it('send only the transition that was changed, and show both', async () => {
    await enterSeconds('Switch On Transition', '12.34');
    await expect.element(button(/Switch On Transition/)).toHaveTextContent('12 s 34 cs');
    expect(takeRequests(home)).toEqual([{ to: 'lamp', fade: { in: 12_340 } }]);

    await enterSeconds('Switch Off Transition', '0.50');
    expect(takeRequests(home)).toEqual([{ to: 'lamp', fade: { out: 500 } }]);
    expect(home.getDevice('lamp').fade).toEqual({ in: 12_340, out: 500 });
  });

  it('move the lamp from one room to another, or to none', async () => {
    home.addRoom('Kitchen');
    home.addRoom('Hall');

    await chooseRoom('Kitchen');
    await expect.poll(listRoomsWithLamp).toEqual(['Kitchen']);

    await chooseRoom('Hall');
    await expect.poll(listRoomsWithLamp).toEqual(['Hall']);

    await chooseRoom('None');
    await expect.poll(listRoomsWithLamp).toEqual([]);
  });

  it('no longer offer a room that has been removed', async () => {
    home.addRoom('Kitchen');
    home.addRoom('Hall');
    await openListOfRooms();
    await expect.element(button('Hall')).toBeVisible();

    await home.removeRoom('Hall');

    await expect.element(button('Hall')).not.toBeInTheDocument();
    await expect.element(button('Kitchen')).toBeVisible();
  });

  it.each([
    [
      'only ask for confirmation before they remove a lamp at home',
      { connection: { type: 'local' }, question: /^Do you really want to delete/ },
    ],
    [
      'say that a lamp needs a manual reset if it is only connected through the cloud',
      {
        connection: { type: 'cloud' },
        question: /^The device is only connected through the cloud.* reset it manually/,
      },
    ],
    [
      'say that a lamp needs a manual reset if it is out of reach',
      {
        connection: { status: 'offline' },
        question: /^The device is not connected.* reset it manually/,
      },
    ],
  ] as const)('%s', async (_, { connection, question }) => {
    home.connect('lamp', connection);

    await button('Remove device').click();

    await expect.element(page.getByText(question)).toBeVisible();
    await page.getByRole('button', { name: 'No', exact: true }).click(); // a dialog would stay open for the next test
  });

  // The screen closes with an animation, during which it is still visible.
  it('show the same texts as before while they close because the lamp was removed', async () => {
    await expect.element(button(/Switch On Transition/)).toBeVisible();
    const textsBefore = getShownTexts();

    await home.removeLamp('lamp');

    expect(getShownTexts()).toBe(textsBefore);
  });

  const openListOfRooms = () => button(/^Room/).click();

  async function chooseRoom(name: string) {
    await openListOfRooms();
    await button(name).click();
    await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(DeviceSettingsRoute.LIGHT_SETTINGS);
  }

  function listRoomsWithLamp() {
    const rooms = getRooms(home.store.getState()).filter(({ devices }) => devices.length > 0);
    return rooms.map(({ name }) => name);
  }
});
