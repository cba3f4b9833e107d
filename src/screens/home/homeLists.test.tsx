import { Profiler } from 'react';
import { ScrollView } from 'react-native';
import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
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
  /** Sliders still render for a moment after they have appeared. Waits until no tile has rendered for 300 ms. */
  const untilSlidersSettle = () =>
    vi.waitFor(async () => {
      rendered.clear();
      await new Promise((resolve) => setTimeout(resolve, 300));
      expect(rendered).toEqual(new Set());
    });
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
  await untilSlidersSettle();

  home.report('hall lamp', { brightness: { percentage: 73 } });
  await expect.element(page.getByText('73%')).toBeVisible();

  expect(rendered).toEqual(new Set(['hall lamp']));
});

it('the list of a room contains its lamps in the order in which they were added to the home', async () => {
  for (const name of ['first lamp', 'removed lamp', 'lamp of another room', 'last lamp']) addLamp(name);
  home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'removed lamp' }));
  // The room may still refer to a lamp that was removed from the home.
  const devices = ['last lamp', 'removed lamp', 'first lamp'].map((localDeviceId) => ({
    localDeviceId,
    productId: ProductIds.E27_RGB,
  }));

  home.show(<DeviceListViewInRoom room={{ id: 'room', name: 'Room', icon: '', type: 'room', devices }} />);

  await expect.element(tile('last lamp')).toBeVisible();
  const switches = page.getByRole('switch').elements(); // each tile has a switch with its name
  expect(switches.map(({ ariaLabel }) => ariaLabel)).toEqual(['first lamp', 'last lamp']);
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
