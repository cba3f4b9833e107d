import { expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigationRef } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, RoomRoute } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { DeviceGroupDetailsScreen } from './DeviceGroupDetailsScreen';

it('the button for settings on the screen of a group opens the settings of this group', async () => {
  const home = openTestControls();
  home.addDevice('lamp', {});
  home.addGroup('hall', ['lamp']);
  const screens = {
    [RoomRoute.DEVICE_GROUP_DETAILS]: <DeviceGroupDetailsScreen />,
    [DeviceSettingsRoute.GROUP_SETTINGS]: null,
  };
  await showScreens(home, screens, { params: { entityId: 'hall' } });

  await button('settings').click();

  await expect.poll(getOpenScreen).toBe(DeviceSettingsRoute.GROUP_SETTINGS);
  expect(navigationRef.getCurrentRoute()?.params).toEqual({ entityId: 'hall' });
});
