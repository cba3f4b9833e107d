import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute } from '#/core/navigation/routes';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { deviceActions } from '#/devices/devicesSlice';
import { getRoomById, roomActions } from '#/devices/roomsSlice';
import { createColourLamp, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { ListScreen } from '../../ListScreen';
import { LightSettingsScreen } from '../LightSettingsScreen';
import { RoomSettingsScreen } from '../PlaceSettings';

/** Opens an app that has only the screens for settings of lamps and rooms. */
export async function openAppWithSettings() {
  const home = openTestControls();
  const { store } = home;
  home.show(
    <TestScreens
      screens={{
        Home: () => null,
        [DeviceSettingsRoute.LIGHT_SETTINGS]: LightSettingsScreen,
        [DeviceSettingsRoute.ROOM_SETTINGS]: RoomSettingsScreen,
        [ModalRoute.LIST]: ListScreen,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);

  const getDevice = (localDeviceId: string) => store.getState().devices[localDeviceId]!;
  return {
    ...home,
    getDevice,
    getRoom: (name: string) => getRoomById(name)(store.getState())!,

    /** Adds a lamp. Those with old firmware can't fade. */
    addLamp(name: string, { canFade }: { canFade: boolean }) {
      const lamp = canFade
        ? createColourLamp(name, { firmwareVersion: '9.0.0' })
        : createWhiteLamp(name, { firmwareVersion: '0.0.1' });
      home.addDevice(name, {}, lamp);
    },
    /** Adds a room, with devices that were added before. */
    addRoom(name: string, devices: string[] = []) {
      store.dispatch(
        roomActions.addRoom({ id: name, name, icon: '', type: 'room', devices: devices.map(getDevice) }),
      );
    },
    addToRoom: (room: string, device: string) =>
      store.dispatch(roomActions.addDeviceToRoom({ id: room, device: getDevice(device) })),

    openLampSettings: (lamp: string) =>
      navigate(DeviceSettingsRoute.LIGHT_SETTINGS, { entity: getDevice(lamp) }),
    openRoomSettings: (room: string) => navigate(DeviceSettingsRoute.ROOM_SETTINGS, { entityId: room }),

    /** Removes a lamp. Resolves when the open screen has been drawn without it. */
    removeLamp: (lamp: string) =>
      changeAndDraw(() => store.dispatch(deviceActions.removeDevice(getDevice(lamp)))),
    /** Removes a room. Resolves when the open screen has been drawn without it. */
    removeRoom: (room: string) => changeAndDraw(() => store.dispatch(roomActions.removeRoom(room))),
  };
}

export const button = (name: string | RegExp) => page.getByRole('button', { name });

/** Returns all texts on the page, from top to bottom. */
export const getShownTexts = () => document.getElementById('root')!.textContent;

/** Opens a time and types its digits. The keypad has no point, because the last two digits are always hundredths. */
export async function enterSeconds(row: string, seconds: string): Promise<void> {
  await button(row).click();
  const digits = seconds.replace('.', '');
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
  await button('Set time').click();
}
