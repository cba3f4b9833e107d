import { Profiler } from 'react';
import { ScrollView } from 'react-native';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import type { Room } from '#/devices/roomsSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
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

const addLamp = (name: string) =>
  home.addDevice(name, { status: 'on', brightness: { percentage: 50 } }, { onboardingComplete: true });
const tile = (name: string) => page.getByText(name, { exact: true });

it('a report of one lamp renders only its tile', async () => {
  addLamp('lamp 1');
  addLamp('lamp 2');
  const renderedTiles = new Set<string>();
  showTiles((lamp) => renderedTiles.add(lamp));
  await expect.element(tile('lamp 1')).toBeVisible();
  await expect.element(tile('lamp 2')).toBeVisible();
  await untilNoTileRenders(renderedTiles);

  home.report('lamp 1', { brightness: { percentage: 73 } });

  await expect.element(page.getByText('73%')).toBeVisible();
  expect(renderedTiles).toEqual(new Set(['lamp 1']));
});

describe('the list of a room', () => {
  it('has the order in which the lamps were set up', async () => {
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

    showRoomWith('removed lamp', 'lamp');

    await expect.element(tile('lamp')).toBeVisible();
    expect(listTiles()).toEqual(['lamp']);
  });

  function showRoomWith(...lamps: string[]) {
    const devices = lamps.map((name) => createColourLamp(name));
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

/** Shows the tiles of all lamps. `onRender` gets the name of each lamp whose tile is rendered. */
function showTiles(onRender: (lamp: string) => void) {
  const lamps = Object.values(home.store.getState().devices);
  home.show(
    <ScrollView>
      {lamps.map((lamp) => (
        <Profiler key={lamp.localDeviceId} id={lamp.localDeviceId} onRender={onRender}>
          <DeviceWidget entity={lamp} />
        </Profiler>
      ))}
    </ScrollView>,
  );
}

/** Sliders still settle after they have appeared, so this waits until no tile has rendered for 300 ms. */
async function untilNoTileRenders(renderedTiles: Set<string>) {
  await vi.waitFor(async () => {
    renderedTiles.clear();
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(renderedTiles).toEqual(new Set());
  });
}
