import { Profiler } from 'react';
import { ScrollView } from 'react-native';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import type { Room } from '#/devices/roomsSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { lampHomeWidgets } from '../lamps/lampHomeWidgets';
import { DeviceWidget } from '../widgets/DeviceWidget';
import { registerWidgets } from '../widgets/widgetRegistry';
import { DeviceListViewInRoom } from './homeLists';
import { DevicesScreen } from './homeTabs';

registerWidgets(lampHomeWidgets); // the tiles of lamps
// The lists are shown without the app's navigation, so they count as the open screen.
vi.mock('@react-navigation/native', async (original) => ({
  ...(await original<object>()),
  useIsFocused: () => true,
}));

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});
const addLamp = (id: string, { onboardingComplete = true } = {}) =>
  home.addDevice(id, { status: 'on', brightness: { percentage: 50 } }, { onboardingComplete });
const tile = (name: string) => page.getByText(name, { exact: true });

test('a report of one device renders only the tile of that device', async () => {
  for (let number = 1; number <= 30; number++) addLamp(`lamp ${number}`);
  const rendered = new Set<string>();
  home.show(
    <ScrollView>
      {Object.values(home.store.getState().devices).map((device) => (
        <Profiler key={device.localDeviceId} id={device.localDeviceId} onRender={(id) => rendered.add(id)}>
          <DeviceWidget entity={device} />
        </Profiler>
      ))}
    </ScrollView>,
  );
  await expect.poll(() => rendered.size).toBe(30);
  await forgetFirstRenders(rendered);

  home.report('lamp 7', { brightness: { percentage: 73 } });

  await expect.element(page.getByText('73%')).toBeVisible();
  expect([...rendered]).toEqual(['lamp 7']);
});

describe('the list of a room', () => {
  it('has the order in which the devices were set up', async () => {
    addLamp('set up first');
    addLamp('set up second');

    showRoomWith(['set up second', 'set up first']);

    await expect.element(tile('set up first')).toBeVisible();
    expect(listSwitches()).toEqual(['set up first', 'set up second']);
  });

  it('leaves out removed devices and those of other rooms', async () => {
    addLamp('lamp');
    addLamp('lamp of another room');

    showRoomWith(['removed lamp', 'lamp']);

    await expect.element(tile('lamp')).toBeVisible();
    expect(listSwitches()).toEqual(['lamp']);
  });

  function showRoomWith(lampIds: string[]) {
    const devices = lampIds.map((id) => createColourLamp(id));
    const room: Room = { id: 'room', name: 'Room', icon: '', type: 'room', devices };
    home.show(<DeviceListViewInRoom room={room} />);
  }

  /** Returns the names of the switches, one for each device, from top to bottom. */
  function listSwitches() {
    const switches = page.getByRole('switch').elements();
    return switches.map((element) => element.ariaLabel);
  }
});

describe('the list of devices', () => {
  it('contains a device only after its setup', async () => {
    addLamp('new lamp', { onboardingComplete: false });
    home.show(<DevicesScreen />);
    const hintInEmptyList = page.getByText(/plugged in and switched on/);
    await expect.element(hintInEmptyList).toBeVisible();

    addLamp('lamp');

    await expect.element(tile('lamp')).toBeVisible();
    expect(tile('new lamp').query()).toBeNull();
  });

  describe('after the setup of a device', () => {
    const reminder = page.getByText('Update Available for New Device');
    /** An entry means that the device needs an update. Its details don't matter here. */
    const lampNeedsUpdate = { lamp: { localDeviceId: 'lamp', updates: [], isSelected: false } };
    beforeEach(() => {
      addLamp('lamp');
      useUpdateQueueStore.setState({
        isUpdateReminderVisible: true, // the user hasn't closed the reminder
        updateReminderDeviceIds: ['lamp'],
        queue: {},
      });
      home.show(<DevicesScreen />);
    });

    it('shows a reminder only if the device needs an update', async () => {
      await expect.element(tile('lamp')).toBeVisible();
      expect(reminder.query()).toBeNull();

      useUpdateQueueStore.setState({ queue: lampNeedsUpdate });

      await expect.element(reminder).toBeVisible();
    });

    it('keeps the device for the next reminder when the user closes this one', async () => {
      useUpdateQueueStore.setState({ queue: lampNeedsUpdate });

      await page.getByRole('button', { name: 'Close' }).click();

      await expect.element(reminder).not.toBeInTheDocument();
      const devicesOfNextReminder = useUpdateQueueStore.getState().updateReminderDeviceIds;
      expect(devicesOfNextReminder).toEqual(['lamp']); // still there, because the device still needs the update
    });
  });
});

/**
 * Empties the set as soon as no tile has rendered for 300 ms. This takes a moment, because sliders still settle after they
 * have appeared.
 */
async function forgetFirstRenders(rendered: Set<string>) {
  await vi.waitFor(async () => {
    rendered.clear();
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect([...rendered]).toEqual([]);
  });
}
