/*
 * Brings up the detail screen of a device group for tests, starting from an empty home screen and
 * going there by navigation.
 */
import type { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { DeviceGroupDetailsScreen } from '../../detail/DeviceGroupDetailsScreen';
import { registerWidgets } from '../../widgets/widgetRegistry';
import { lampWidgets } from '../lampWidgets';

// Runs when a test imports this module, so the lamp widgets are registered before the screen is
// rendered.
registerWidgets(lampWidgets);

/** Creates a group of devices, and opens its screen. */
export async function openGroup(
  home: ReturnType<typeof openTestControls>,
  name: string,
  devices: string[],
): Promise<void> {
  home.addGroup(name, devices);
  const screens = { Home: EmptyScreen, [RoomRoute.DEVICE_GROUP_DETAILS]: DeviceGroupDetailsScreen };
  await showScreens(home, screens);
  // The group's name doubles as its id.
  navigate(RoomRoute.DEVICE_GROUP_DETAILS, { entityId: name });
}
