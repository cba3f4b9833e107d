import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import { type Room, roomActions } from '#/devices/roomsSlice';
import {
  createAirPurifier,
  createColourLamp,
  createVacuum,
  createWhiteLamp,
} from '#/devices/testing/deviceRecords';
import { AirPuvraSettingsScreen } from '../appliances/airPuvra/AirPuvraSettingsScreen';
import { MaintenanceDetailScreen } from '../appliances/vacuum/MaintenanceDetailScreen';
import { ListScreen } from '../ListScreen';
import { takeRequests } from '../testing/requests';
import { LightSettingsScreen } from './LightSettingsScreen';
import { RoomSettingsScreen } from './PlaceSettings';

const { LIGHT_SETTINGS, ROOM_SETTINGS, AIR_PUVRA_SETTINGS, MAINTENANCE_DETAIL } = DeviceSettingsRoute;
const button = (name: string | RegExp) => page.getByRole('button', { name });

const lamp = createColourLamp('lamp', { firmwareVersion: '9.0.0' });
const oldLamp = createWhiteLamp('old lamp', { firmwareVersion: '0.0.1' });

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', { fade: { in: 0, out: 0 } }, lamp);
  home.show(
    <TestScreens
      screens={{
        Home: () => null,
        [LIGHT_SETTINGS]: LightSettingsScreen,
        [ROOM_SETTINGS]: RoomSettingsScreen,
        [AIR_PUVRA_SETTINGS]: AirPuvraSettingsScreen,
        [MAINTENANCE_DETAIL]: MaintenanceDetailScreen,
        [ModalRoute.LIST]: ListScreen,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

describe('the settings of a lamp', () => {
  beforeEach(() => navigate(LIGHT_SETTINGS, { entity: recordOf('lamp') }));

  it('send only the transition that was changed, and show both', async () => {
    await enterTime('Switch On Transition', '1234');
    await expect.element(button(/Switch On Transition/)).toHaveTextContent('12 s 34 cs');
    expect(takeRequests(home)).toEqual([{ to: 'lamp', fade: { in: 12_340 } }]);

    await enterTime('Switch Off Transition', '50');
    expect(takeRequests(home)).toEqual([{ to: 'lamp', fade: { out: 500 } }]);
    expect(recordOf('lamp').fade).toEqual({ in: 12_340, out: 500 });
  });

  it('move the lamp from one room to another, or to none', async () => {
    home.store.dispatch(roomActions.setRooms([room('Kitchen'), room('Hall')]));

    await chooseRoom('Kitchen');
    await expect.poll(roomsOfLamp).toEqual(['Kitchen']);

    await chooseRoom('Hall');
    await expect.poll(roomsOfLamp).toEqual(['Hall']);

    await chooseRoom('None');
    await expect.poll(roomsOfLamp).toEqual([]);
  });

  it('no longer offer a room that has been removed', async () => {
    home.store.dispatch(roomActions.setRooms([room('Kitchen'), room('Hall')]));
    await button(/^Room/).click();
    await expect.element(button('Hall')).toBeVisible();

    home.store.dispatch(roomActions.removeRoom('Hall'));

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

  it('keep their content while they close because the lamp was removed', async () => {
    await expect.element(button(/Switch On Transition/)).toBeVisible();

    await expectSameTexts(() => home.store.dispatch(deviceActions.removeDevice(recordOf('lamp'))));
  });

  const chooseRoom = async (name: string) => {
    await button(/^Room/).click();
    await button(name).click();
    await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(LIGHT_SETTINGS);
  };
  const roomsOfLamp = () =>
    home.store
      .getState()
      .rooms.list.filter(({ devices }) => devices.length > 0)
      .map(({ name }) => name);
});

describe('the settings of a room', () => {
  it('offer transitions only if all its lights can fade', async () => {
    home.addDevice('old lamp', {}, oldLamp);
    home.store.dispatch(roomActions.setRooms([room('Kitchen', lamp)]));
    navigate(ROOM_SETTINGS, { entityId: 'Kitchen' });

    await enterTime('Switch On Room Transition', '150');
    expect(home.store.getState().rooms.list[0]!.temp_fade).toEqual({ in: 1500, out: 0 });

    home.store.dispatch(roomActions.updateRoom({ id: 'Kitchen', devices: [lamp, oldLamp] }));
    await expect.element(button(/Switch On Room/)).not.toBeInTheDocument();
  });

  it('keep their content while they close because the room was removed', async () => {
    home.store.dispatch(roomActions.setRooms([room('Kitchen')]));
    navigate(ROOM_SETTINGS, { entityId: 'Kitchen' });
    await expect.element(button('Edit room')).toBeVisible();

    await expectSameTexts(() => home.store.dispatch(roomActions.removeRoom('Kitchen')));
  });
});

describe('the settings of an air purifier', () => {
  it('can turn its light into a separate lamp, which no longer shows the air quality', async () => {
    // `aqil_switch` makes the light show the air quality, and `les` switches it as a lamp.
    home.addDevice('purifier', { aqil_switch: 1 }, createAirPurifier('purifier'));
    navigate(AIR_PUVRA_SETTINGS, { entity: recordOf('purifier') });
    const separateLight = page.getByRole('switch', { name: 'Separate light as a device' });

    await separateLight.click();
    await expect.element(separateLight).toBeChecked();
    expect(takeRequests(home)).toEqual([{ to: 'purifier', aqil_switch: 0, les: 'on' }]);

    await separateLight.click();
    await expect.element(separateLight).not.toBeChecked();
    expect(takeRequests(home)).toEqual([{ to: 'purifier', aqil_switch: 1, les: 'off' }]);
    expect(recordOf('purifier').separateDeviceEnabled).toBe(false);
  });
});

describe('the maintenance of a vacuum', () => {
  it('counts the runtime of a part from 0 again after a reset', async () => {
    const filterAfter30Hours = { filter: 80, filter_tresh: 9_000 }; // 80 % of 9000 minutes are left
    home.addDevice('vacuum', filterAfter30Hours, createVacuum('vacuum'));
    navigate(MAINTENANCE_DETAIL, { selectedItem: 'filter', localDeviceId: 'vacuum' });
    await expect.element(page.getByText('Total runtime 30 hours')).toBeVisible();

    await button('Reset runtime').click();
    expect(takeRequests(home)).toEqual([{ to: 'vacuum', action: 'reset', filter: true }]);
    home.report('vacuum', { filter: true }); // confirms the reset

    await expect.element(page.getByText('Total runtime 0 hours')).toBeVisible();
  });
});

const recordOf = (localDeviceId: string) => home.store.getState().devices[localDeviceId]!;
const room = (name: string, ...devices: Room['devices']): Room => ({
  id: name,
  name,
  icon: '',
  type: 'room',
  devices,
});

/** Opens a time and types its digits, of which the last two are hundredths of a second. */
async function enterTime(row: string, digits: string) {
  await button(row).click();
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
  await button('Set time').click();
}

/** Checks that a change has no effect on what the screen shows. */
async function expectSameTexts(change: () => void) {
  const textBefore = document.getElementById('root')!.textContent;
  change();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(document.getElementById('root')!.textContent).toBe(textBefore);
}
