import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditDeviceGroupScreen } from './EditDeviceGroupScreen';

describe('when the user renames a group', () => {
  beforeEach(async () => {
    const home = openTestControls();
    home.addDevice('sofa', {}, { onboardingComplete: true });
    home.addDevice('shelf', {}, { onboardingComplete: true });
    home.addGroup('group', ['sofa'], { temp_fade: { in: 0, out: 200 } });
    await showScreens(home, { Home: EmptyScreen, [ModalRoute.EDIT_DEVICE_GROUP]: EditDeviceGroupScreen });
    navigate(ModalRoute.EDIT_DEVICE_GROUP, { id: 'group' });
    await page.getByRole('textbox').fill('Evening');
  });

  const storedGroups = () => getState().deviceGroups.list;

  it('the group keeps its fade times, which the form doesn’t show', async () => {
    await button('Save').click();

    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening', temp_fade: { in: 0, out: 200 } }]);
  });

  it('a ticked lamp isn’t added if it has been removed from the home', async () => {
    await page.getByRole('checkbox', { name: 'shelf' }).click();
    dispatch(deviceActions.removeDevice({ localDeviceId: 'shelf' }));

    await button('Save').click();

    const onlySofa = [{ localDeviceId: 'sofa' }];
    await expect.poll(storedGroups).toMatchObject([{ name: 'Evening', devices: onlySofa }]);
  });
});
