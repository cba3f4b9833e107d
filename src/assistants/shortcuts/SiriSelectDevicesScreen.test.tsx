/*
 * Tests that a shortcut is limited to one target. Before each test there are two lamps and the
 * kitchen lamp has been clicked, so the hall lamp starts out disabled until a second click on the
 * kitchen lamp frees it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';
import { SiriSelectDevicesScreen } from './SiriSelectDevicesScreen';

describe('the list of devices for a shortcut, after the user has selected one,', () => {
  const kitchenLamp = page.getByRole('checkbox', { name: 'kitchen lamp' });
  const hallLamp = page.getByRole('checkbox', { name: 'hall lamp' });

  beforeEach(async () => {
    const home = openTestControls();
    home.addDevice('kitchen lamp', {});
    home.addDevice('hall lamp', {});
    await showScreens(home, { [ModalRoute.SIRI_SELECT_DEVICES]: <SiriSelectDevicesScreen /> });
    await kitchenLamp.click();
  });

  it('allows only one device', async () => {
    await expect.element(hallLamp).toBeDisabled();
    await expect.element(kitchenLamp).toBeEnabled();
  });

  it('allows another device once the first one is deselected, even if that has changed since', async () => {
    // Each change replaces the device's record, so the selected record is no longer the stored one.
    dispatch(deviceActions.updateDevice({ localDeviceId: 'kitchen lamp', firmwareVersion: '9.9.9' }));
    // If the selection were kept as a record instead of an id, the lamp would now count as another
    // device and be disabled, with no way to undo the selection.
    await expect.element(kitchenLamp).toBeEnabled();

    await kitchenLamp.click();

    await expect.element(hallLamp).toBeEnabled();
  });
});
