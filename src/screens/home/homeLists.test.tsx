import { Profiler } from 'react';
import { ScrollView } from 'react-native';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/showScreens';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { lampHomeWidgets } from '../lamps/lampHomeWidgets';
import { DeviceWidget } from '../widgets/DeviceWidget';
import { registerWidgets } from '../widgets/widgetRegistry';
import { DeviceListViewInRoom } from './homeLists';
import { DevicesScreen } from './homeTabs';

registerWidgets(lampHomeWidgets); // the tiles of lamps

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

const addLamp = (name: string) => home.addDevice(name, { status: 'on', brightness: { percentage: 50 } });
const tile = (name: string) => page.getByText(name, { exact: true });

it('a new brightness of one lamp renders only its tile again', async () => {
  addLamp('hall lamp');
  addLamp('attic lamp');
  const rendered = new Set<string>();
  home.show(
    <ScrollView>
      {Object.values(home.store.getState().devices).map((lamp) => (
        <Profiler key={lamp.name} id={lamp.name!} onRender={(name) => rendered.add(name)}>
          <DeviceWidget entity={lamp} />
        </Profiler>
      ))}
    </ScrollView>,
  );
  await vi.waitFor(() => expect(rendered).toEqual(new Set(['hall lamp', 'attic lamp'])));
  // Sliders still settle after they have appeared, so this waits until no tile has rendered for 300 ms.
  await vi.waitFor(async () => {
    rendered.clear();
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(rendered).toEqual(new Set());
  });

  home.report('hall lamp', { brightness: { percentage: 73 } });
  await expect.element(page.getByText('73%')).toBeVisible();

  expect(rendered).toEqual(new Set(['hall lamp']));
});

describe('the list of a room', () => {
  it('has the order in which the lamps were added to the home', async () => {
    addLamp('first lamp');
    addLamp('second lamp');

    showRoomWith('second lamp', 'first lamp');

    await expect.element(tile('first lamp')).toBeVisible();
    expect(listTiles()).toEqual(['first lamp', 'second lamp']);
  });

  it('leaves out lamps of other rooms', async () => {
    addLamp('lamp');
    addLamp('lamp of another room');

    showRoomWith('lamp');

    await expect.element(tile('lamp')).toBeVisible();
    expect(listTiles()).toEqual(['lamp']);
  });

  it('leaves out lamps that were removed from the home', async () => {
    addLamp('lamp');
    addLamp('removed lamp');
    removeFromHome('removed lamp');

    showRoomWith('removed lamp', 'lamp'); // The room may still refer to both.

    await expect.element(tile('lamp')).toBeVisible();
    expect(listTiles()).toEqual(['lamp']);
  });

  function removeFromHome(name: string) {
    const lamp = home.store.getState().devices[name]!;
    home.store.dispatch(deviceActions.removeDevice(lamp));
  }

  function showRoomWith(...lamps: string[]) {
    const devices = lamps.map((localDeviceId) => ({ localDeviceId, productId: ProductIds.E27_RGB }));
    const room: Room = { id: 'room', name: 'Room', icon: '', type: 'room', devices };
    home.show(<DeviceListViewInRoom room={room} />);
  }

  /** Returns the names of the tiles from top to bottom. Each tile has a switch with its name. */
  function listTiles() {
    const switches = page.getByRole('switch').elements();
    return switches.map((element) => element.ariaLabel);
  }
});

it('the list of devices contains a lamp only after its setup', async () => {
  home.addDevice('new lamp', {}, { onboardingComplete: false });
  home.show(<TestScreens screens={{ Devices: DevicesScreen }} />);
  const hintInEmptyList = page.getByText(/plugged in and switched on/);
  await expect.element(hintInEmptyList).toBeVisible();

  addLamp('lamp');

  await expect.element(tile('lamp')).toBeVisible();
  expect(tile('new lamp').query()).toBeNull();
});
