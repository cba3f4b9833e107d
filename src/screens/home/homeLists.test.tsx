import { Profiler } from 'react';
import { View } from 'react-native';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { createRoom } from '#/devices/testing/records';
import { lampHomeWidgets } from '../lamps/lampHomeWidgets';
import { DeviceWidget } from '../widgets/DeviceWidget';
import { registerWidgets } from '../widgets/widgetRegistry';
import { DeviceListViewInRoom } from './homeLists';
import { DevicesScreen } from './homeTabs';

registerWidgets(lampHomeWidgets); // the tiles of lamps

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

const addLamp = (name: string) => home.addDevice(name, { status: 'on', brightness: { percentage: 50 } });

it('a new brightness of one lamp does not render the tile of another lamp again', async () => {
  const onRender = vi.fn();
  home.show(
    <>
      <DeviceWidget entity={addLamp('hall lamp')} />
      {/* While the tile is hidden, it doesn't render again when its slider measures itself. */}
      <View style={{ display: 'none' }}>
        <Profiler id="attic lamp" onRender={onRender}>
          <DeviceWidget entity={addLamp('attic lamp')} />
        </Profiler>
      </View>
    </>,
  );
  expect(onRender).toHaveBeenCalledOnce(); // Rendering each tile twice would delay the home screen.
  onRender.mockClear();

  home.report('hall lamp', { brightness: { percentage: 73 } });
  await expect.element(page.getByText('73%')).toBeVisible();

  expect(onRender).not.toHaveBeenCalled();
});

describe('the list of a room', () => {
  const showKitchen = (...lamps: DeviceRecord[]) =>
    home.show(<DeviceListViewInRoom room={createRoom('kitchen', lamps)} />);

  it('contains only the lamps of the room', async () => {
    addLamp('lamp of another room');

    showKitchen(addLamp('lamp'));

    expect(listTiles()).toEqual(['lamp']);
  });

  it('has the order in which the lamps were added to the home, not to the room', async () => {
    const firstLamp = addLamp('first lamp');
    const lastLamp = addLamp('last lamp');

    showKitchen(lastLamp, firstLamp);

    expect(listTiles()).toEqual(['first lamp', 'last lamp']);
  });

  it('leaves out a lamp that was removed from the home, but not from the room', async () => {
    const removedLamp = addLamp('removed lamp');
    const lamp = addLamp('lamp');
    home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'removed lamp' }));

    showKitchen(removedLamp, lamp);

    expect(listTiles()).toEqual(['lamp']);
  });

  function listTiles() {
    const switches = page.getByRole('switch').elements(); // Each tile has a switch with its name.
    return switches.map(({ ariaLabel }) => ariaLabel);
  }
});

it('the list of devices contains a lamp only after its setup', async () => {
  home.addDevice('new lamp', {}, { onboardingComplete: false });
  await showScreens(home, { Devices: <DevicesScreen /> });
  const hintInEmptyList = page.getByText(/plugged in and switched on/);
  await expect.element(hintInEmptyList).toBeVisible();

  addLamp('lamp');

  await expect.element(page.getByText('lamp', { exact: true })).toBeVisible();
  await expect.element(page.getByText('new lamp')).not.toBeInTheDocument();
});
