import { Profiler } from 'react';
import { ScrollView } from 'react-native';
import { expect, vi } from 'vitest';
import type { openTestControls } from '#/control/testing/openTestControls';
import { DeviceWidget } from '../../widgets/DeviceWidget';

/**
 * Shows the tiles of all devices, and waits until they are complete. Returns a function that lists the devices whose
 * tiles have been rendered again since then.
 */
export async function showAllTiles(home: ReturnType<typeof openTestControls>): Promise<() => string[]> {
  const rendered = new Set<string>();
  const devices = Object.values(home.store.getState().devices);
  home.show(
    <ScrollView>
      {devices.map((device) => (
        <Profiler
          key={device.localDeviceId}
          id={device.localDeviceId}
          onRender={(localDeviceId) => rendered.add(localDeviceId)}
        >
          <DeviceWidget entity={device} />
        </Profiler>
      ))}
    </ScrollView>,
  );
  await vi.waitFor(() => expect([...rendered]).toEqual(devices.map(({ localDeviceId }) => localDeviceId)));
  // Sliders still settle after they have appeared, so this waits until no tile has rendered for 300 ms.
  await vi.waitFor(async () => {
    rendered.clear();
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(rendered).toEqual(new Set());
  });
  return () => [...rendered];
}
