import { Profiler } from 'react';
import { ScrollView } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { lampHomeWidgets } from '../lamps/lampHomeWidgets';
import { DeviceWidget } from '../widgets/DeviceWidget';
import { registerWidgets } from '../widgets/widgetRegistry';
import { DeviceListViewInRoom } from './homeLists';
import { DevicesScreen } from './homeTabs';

vi.mock('#/communication/cloud/socket/socket');
vi.mock('@react-navigation/native', async (original) => ({
  ...(await original<object>()),
  useIsFocused: () => true,
}));

registerWidgets(lampHomeWidgets);
let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

const add = (id: string, onboardingComplete = true) =>
  home.addDevice(id, { status: 'on', brightness: { percentage: 50 } }, { onboardingComplete });

test('a report of one device renders only the tile of that device', async () => {
  const ids = Array.from({ length: 30 }, (_, index) => `lamp-${index}`);
  for (const id of ids) add(id);
  const redrawn = new Set<string>();
  home.show(
    <ScrollView>
      {Object.values(home.store.getState().devices).map((device) => (
        <Profiler key={device.localDeviceId} id={device.localDeviceId} onRender={(id) => redrawn.add(id)}>
          <DeviceWidget entity={device} />
        </Profiler>
      ))}
    </ScrollView>,
  );
  await expect.poll(() => redrawn.size).toBe(ids.length);
  await vi.waitFor(async () => {
    redrawn.clear();
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect([...redrawn], 'sliders may still settle').toEqual([]);
  });

  home.report('lamp-7', { brightness: { percentage: 73 } });
  await expect.element(page.getByText('73%')).toBeVisible();
  expect([...redrawn]).toEqual(['lamp-7']);
});

test('a device is not listed until its setup is complete', async () => {
  add('new', false);
  home.show(<DevicesScreen />);
  await expect.element(page.getByText(/plugged in and switched on/)).toBeVisible();
  add('lamp');
  await expect.element(page.getByText('lamp', { exact: true })).toBeVisible();
  expect(page.getByText('new', { exact: true }).elements()).toEqual([]);
});

test('a room lists only devices that still exist', async () => {
  for (const id of ['a', 'b', 'c']) add(id);
  const devices = ['c', 'gone', 'a'].map((localDeviceId) => ({ localDeviceId, productId: '' }));
  home.show(<DeviceListViewInRoom room={{ id: 'r', name: 'Room', icon: '', type: 'room', devices }} />);
  await expect.element(page.getByText('c', { exact: true })).toBeVisible();
  const names = page
    .getByRole('switch')
    .elements()
    .map((element) => element.ariaLabel);
  expect(names).toEqual(['a', 'c']);
});

test('the update reminder is shown only if there is an update, and closing it keeps its list of devices', async () => {
  add('lamp');
  useUpdateQueueStore.setState({ isUpdateReminderVisible: true, updateReminderDeviceIds: ['lamp'] });
  home.show(<DevicesScreen />);
  await expect.element(page.getByText('lamp', { exact: true })).toBeVisible();
  const reminder = page.getByText('Update Available for New Device');
  expect(reminder.elements()).toEqual([]);

  useUpdateQueueStore.setState({
    queue: { lamp: { localDeviceId: 'lamp', updates: [], isSelected: false } },
  });
  await expect.element(reminder).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(reminder).not.toBeInTheDocument();
  expect(useUpdateQueueStore.getState().updateReminderDeviceIds).toEqual(['lamp']);
});
