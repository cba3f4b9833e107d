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

vi.mock('@react-navigation/native', async (original) => ({
  ...(await original<object>()),
  useIsFocused: () => true,
}));
registerWidgets(lampHomeWidgets);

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
  await clearWhenNothingRenders(rendered);

  home.report('lamp 7', { brightness: { percentage: 73 } });

  await expect.element(page.getByText('73%')).toBeVisible();
  expect([...rendered]).toEqual(['lamp 7']);
});

test('a room lists only devices that still exist, in the order in which they were set up', async () => {
  addLamp('ceiling');
  addLamp('sofa');
  addLamp('lamp of another room');
  const devices = [createColourLamp('sofa'), createColourLamp('removed lamp'), createColourLamp('ceiling')];
  const room: Room = { id: 'room', name: 'Room', icon: '', type: 'room', devices };

  home.show(<DeviceListViewInRoom room={room} />);

  await expect.element(tile('ceiling')).toBeVisible();
  const switches = page.getByRole('switch').elements();
  expect(switches.map((element) => element.ariaLabel)).toEqual(['ceiling', 'sofa']);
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

  describe('with a reminder to update a new device', () => {
    const reminder = page.getByText('Update Available for New Device');
    const updateOfLamp = { lamp: { localDeviceId: 'lamp', updates: [], isSelected: false } };
    beforeEach(() => {
      addLamp('lamp');
      useUpdateQueueStore.setState({
        isUpdateReminderVisible: true,
        updateReminderDeviceIds: ['lamp'],
        queue: {},
      });
      home.show(<DevicesScreen />);
    });

    it('shows the reminder only if there is an update', async () => {
      await expect.element(tile('lamp')).toBeVisible();
      expect(reminder.query()).toBeNull();

      useUpdateQueueStore.setState({ queue: updateOfLamp });

      await expect.element(reminder).toBeVisible();
    });

    it('can remind of the device again after the reminder was closed', async () => {
      useUpdateQueueStore.setState({ queue: updateOfLamp });

      await page.getByRole('button', { name: 'Close' }).click();

      await expect.element(reminder).not.toBeInTheDocument();
      expect(useUpdateQueueStore.getState().updateReminderDeviceIds).toEqual(['lamp']);
    });
  });
});

/**
 * Waits until no tile has rendered for 300 ms, and leaves the set empty. This takes a moment, because sliders still
 * settle after they have appeared.
 */
async function clearWhenNothingRenders(rendered: Set<string>) {
  await vi.waitFor(async () => {
    rendered.clear();
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect([...rendered]).toEqual([]);
  });
}
