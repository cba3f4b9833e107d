import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { type Room, roomActions } from '#/devices/roomsSlice';
import { createRoom } from '#/devices/testing/records';
import { GroupTile } from './GroupTile';
import { RoomTile } from './RoomTile';
import { getPictureColors } from './testing/getPictureColors';

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

const addVacuum = () => home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });

/** Adds the room "Study" with these devices to the home. */
function addStudy(...devices: DeviceRecord[]): Room {
  const study = { ...createRoom('study', devices), name: 'Study' };
  home.store.dispatch(roomActions.addRoom(study));
  return study;
}

describe('the tile of a room', () => {
  it('says "not reachable" only while its lamp is out of reach, whatever its vacuum does', async () => {
    const study = addStudy(addVacuum(), home.addDevice('lamp', {}));
    home.setConnection('lamp', { status: 'offline' });
    home.show(<RoomTile room={study} />);
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('not reachable');

    home.setConnection('lamp');
    home.setConnection('vacuum', { status: 'offline' });
    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription('');
  });

  it('has a light grey picture if the light is white', async () => {
    const lamp = home.addDevice('lamp', { status: 'on', mode: 'cct', temperature: 6500 });

    home.show(<RoomTile room={addStudy(lamp)} />);

    await expect.poll(getPictureColors).toContain('light grey');
  });

  it('has no switch if the room has no lights', async () => {
    home.show(<RoomTile room={addStudy(addVacuum())} />);

    await expect.element(page.getByRole('button', { name: 'Study' })).toBeVisible();
    expect(page.getByRole('switch').elements()).toEqual([]);
  });
});

describe('the tile of an empty room', () => {
  const SETTINGS = DeviceSettingsRoute.ROOM_SETTINGS;
  const openRoom = vi.fn();
  beforeEach(async () => {
    openRoom.mockClear();
    const study = addStudy();
    await showScreens(home, {
      Home: <RoomTile room={study} onPress={openRoom} />,
      [SETTINGS]: null,
    });
  });

  it('opens the settings of the room', async () => {
    await page.getByRole('button', { name: 'Study' }).click();

    await expect.poll(getOpenScreen).toBe(SETTINGS);
    expect(navigationRef.getCurrentRoute()?.params).toEqual({ entityId: 'study' });
    expect(openRoom).not.toHaveBeenCalled();
  });

  it('opens the room as soon as the room has a device', async () => {
    home.store.dispatch(roomActions.updateRoom({ id: 'study', devices: [addVacuum()] }));

    await page.getByRole('button', { name: 'Study' }).click();

    await expect.poll(() => openRoom).toHaveBeenCalledOnce();
    expect(getOpenScreen()).toBe('Home'); // not the settings
  });
});

// The screen of a room begins with a tile for all its lights, which looks like the tile of a group.
it('the tile for all lights of a room shows their number, without other devices', async () => {
  const study = addStudy(addVacuum(), home.addDevice('lamp', {}), home.addDevice('other lamp', {}));

  home.show(<GroupTile group={study} />);

  await expect.element(page.getByText('All lights')).toBeVisible();
  await expect.element(page.getByText('2', { exact: true })).toBeVisible();
});
