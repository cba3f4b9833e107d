import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute } from '#/core/navigation/routes';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { deviceActions } from '#/devices/devicesSlice';
import { getRoomById, getRooms, roomActions } from '#/devices/roomsSlice';
import { createRoom } from '#/devices/testing/records';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import { ListScreen } from '../ListScreen';
import { LightSettingsScreen } from './LightSettingsScreen';
import { RoomSettingsScreen } from './PlaceSettings';

const { LIGHT_SETTINGS, ROOM_SETTINGS } = DeviceSettingsRoute;
const button = (name: string | RegExp) => page.getByRole('button', { name });

// The home has a lamp in the kitchen, and an empty hall.
let home: ReturnType<typeof openTestControls>;
const getLamp = () => home.store.getState().devices.lamp!;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', { fade: { in: 0, out: 0 } }, { firmwareVersion: '9.0.0' }); // older ones can't fade
  home.store.dispatch(roomActions.setRooms([createRoom('Kitchen', [getLamp()]), createRoom('Hall', [])]));
  // Not with `showScreens`, because it would close a screen at once when its lamp or room is removed.
  home.show(
    <TestScreens
      screens={{
        Home: null,
        [LIGHT_SETTINGS]: <LightSettingsScreen />,
        [ROOM_SETTINGS]: <RoomSettingsScreen />,
        [ModalRoute.LIST]: <ListScreen />,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

/** Opens a time and types its digits. The last two are always hundredths of a second, so the keypad has no point. */
async function enterTime(row: string, digits: string): Promise<void> {
  await button(row).click();
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
  await button('Set time').click();
}

describe('the settings of a lamp', () => {
  beforeEach(() => navigate(LIGHT_SETTINGS, { entity: getLamp() }));

  it('send only the transition that was changed, and show both', async () => {
    await enterTime('Switch On Transition', '1234');
    await expect.element(button(/Switch On Transition/)).toHaveTextContent('12 s 34 cs');
    expect(home.takeSent()).toEqual([{ to: 'lamp', fade: { in: 12_340 } }]);

    await enterTime('Switch Off Transition', '050');
    await expect.element(button(/Switch Off Transition/)).toHaveTextContent('50 cs');
    expect(home.takeSent()).toEqual([{ to: 'lamp', fade: { out: 500 } }]);
    expect(getLamp().fade).toEqual({ in: 12_340, out: 500 });
  });

  it('move the lamp from one room to another, or to none', async () => {
    await chooseRoom('Hall');
    await expect.poll(listRoomsWithLamp).toEqual(['Hall']);

    await chooseRoom('None');
    await expect.poll(listRoomsWithLamp).toEqual([]);

    await chooseRoom('Kitchen');
    await expect.poll(listRoomsWithLamp).toEqual(['Kitchen']);
  });

  it('no longer offer a room that has been removed', async () => {
    await button(/^Room/).click(); // opens the list of rooms
    await expect.element(button('Hall')).toBeVisible();

    await changeAndDraw(() => home.store.dispatch(roomActions.removeRoom('Hall')));

    await expect.element(button('Hall')).not.toBeInTheDocument();
    await expect.element(button('Kitchen')).toBeVisible();
  });

  // The phone can only reset a lamp at home.
  it.each([
    [
      'only ask for confirmation before they remove a lamp at home',
      { connection: { type: 'local' }, question: /^Do you really want to delete/ },
    ],
    [
      'say that a lamp needs a manual reset if only the cloud can reach it',
      {
        connection: { type: 'cloud' },
        question: /^The device is only connected through the cloud.* reset it manually/,
      },
    ],
    [
      'say that a lamp needs a manual reset if it is out of reach',
      { connection: { status: 'offline' }, question: /^The device is not connected.* reset it manually/ },
    ],
  ] as const)('%s', async (_, { connection, question }) => {
    home.setConnection('lamp', connection);

    await button('Remove device').click();

    await expect.element(page.getByText(question)).toBeVisible();
    await page.getByRole('button', { name: 'No', exact: true }).click(); // a dialog would stay open for the next test
  });

  async function chooseRoom(name: string) {
    await button(/^Room/).click();
    await button(name).click();
    await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(LIGHT_SETTINGS);
  }

  function listRoomsWithLamp() {
    const rooms = getRooms(home.store.getState()).filter(({ devices }) => devices.length > 0);
    return rooms.map(({ name }) => name);
  }
});

describe('the settings of a room', () => {
  beforeEach(() => navigate(ROOM_SETTINGS, { entityId: 'Kitchen' }));

  it('store how long its lamps take to switch on, in milliseconds', async () => {
    await enterTime('Switch On Room Transition', '150');

    expect(getRoomById('Kitchen')(home.store.getState())?.temp_fade).toEqual({ in: 1500, out: 0 });
  });

  it('no longer offer transitions when the room gets a lamp that can’t fade', async () => {
    await expect.element(button(/Switch On Room/)).toBeVisible();

    const device = home.addDevice('old lamp', {}, { firmwareVersion: '0.0.1' });
    home.store.dispatch(roomActions.addDeviceToRoom({ id: 'Kitchen', device }));

    await expect.element(button(/Switch On Room/)).not.toBeInTheDocument();
  });
});

// The screen closes with an animation, during which it is still visible.
it.each([
  [
    'a lamp',
    {
      open: () => navigate(LIGHT_SETTINGS, { entity: getLamp() }),
      remove: () => home.store.dispatch(deviceActions.removeDevice(getLamp())),
    },
  ],
  [
    'a room',
    {
      open: () => navigate(ROOM_SETTINGS, { entityId: 'Kitchen' }),
      remove: () => home.store.dispatch(roomActions.removeRoom('Kitchen')),
    },
  ],
])(
  'the settings of %s show the same texts while they close because it was removed',
  async (_, { open, remove }) => {
    const getShownTexts = () => document.getElementById('root')!.textContent;
    open();
    await expect.element(button(/^Switch On/)).toBeVisible();
    const textsBefore = getShownTexts();

    await changeAndDraw(remove);

    expect(getShownTexts()).toBe(textsBefore);
  },
);
