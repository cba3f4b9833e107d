import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, getOpenScreen, getOpenScreenParams, showScreens } from '#/control/testing/showScreens';
import { navigationRef } from '#/core/navigation/navigation';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { type Room, roomActions } from '#/devices/roomsSlice';
import { GroupTile } from './GroupTile';
import { RoomTile } from './RoomTile';

const vacuum = { productId: ProductIds.ZR2 };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the tile of a room', () => {
  it.each([
    ['says "not reachable" if its lamp is out of reach', { offline: 'lamp', description: 'not reachable' }],
    ['doesn’t say "not reachable" if only its vacuum is', { offline: 'vacuum', description: '' }],
  ])('%s', async (_, { offline, description }) => {
    home.addDevice('vacuum', {}, vacuum);
    home.addDevice('lamp', {});
    home.setConnection(offline, { status: 'offline' });

    home.show(<RoomTile room={addStudy('vacuum', 'lamp')} />);

    await expect.element(page.getByRole('switch')).toHaveAccessibleDescription(description);
  });

  // White would be invisible on the white tile.
  it('has a light grey picture if the light is white', async () => {
    home.addDevice('lamp', { status: 'on', mode: 'cct', temperature: 6500 });
    const getPicture = () => document.querySelector('svg')!.outerHTML;

    home.show(<RoomTile room={addStudy('lamp')} />);

    await expect.poll(getPicture).toContain('#cac9cb');
    expect(getPicture()).not.toContain('#A6A5AD'); // the darker grey of lights that are off
  });

  it('has no switch if the room has no lights', async () => {
    home.addDevice('vacuum', {}, vacuum);

    home.show(<RoomTile room={addStudy('vacuum')} />);

    await expect.element(page.getByRole('button', { name: 'Study' })).toBeVisible();
    expect(page.getByRole('switch').elements()).toEqual([]);
  });

  it('opens the settings while the room is empty, and then the room', async () => {
    const settings = 'Room_Settings';
    registerScreens({ [settings]: true });
    const openRoom = vi.fn();
    const tile = <RoomTile room={addStudy()} onPress={openRoom} />;
    await showScreens(home, { Home: () => tile, [settings]: EmptyScreen });

    await page.getByRole('button', { name: 'Study' }).click();
    await expect.poll(getOpenScreen).toBe(settings);
    expect(getOpenScreenParams()).toEqual({ entityId: 'study' });
    expect(openRoom).not.toHaveBeenCalled();

    navigationRef.goBack();
    home.addDevice('vacuum', {}, vacuum);
    home.store.dispatch(roomActions.updateRoom({ id: 'study', devices: findDevices('vacuum') }));
    await page.getByRole('button', { name: 'Study' }).click();
    expect(openRoom).toHaveBeenCalledOnce();
    expect(getOpenScreen()).toBe('Home');
  });
});

it('the tile for all lights of a room shows their number, without other devices', async () => {
  home.addDevice('vacuum', {}, vacuum);
  home.addDevice('ceiling lamp', { status: 'on' });
  home.addDevice('table lamp', { status: 'on' });
  const study = addStudy('vacuum', 'ceiling lamp', 'table lamp');

  home.show(<GroupTile group={study} />); // as the screen of the room does

  await expect.element(page.getByText('All lights')).toBeVisible();
  await expect.element(page.getByText('2', { exact: true })).toBeVisible();
});

/** Adds the room "Study" with these devices to the home. */
function addStudy(...devices: string[]): Room {
  const study: Room = {
    id: 'study',
    name: 'Study',
    icon: 'room_attic',
    type: 'room',
    devices: findDevices(...devices),
  };
  home.store.dispatch(roomActions.addRoom(study));
  return study;
}

const findDevices = (...names: string[]) => names.map((name) => home.store.getState().devices[name]!);
