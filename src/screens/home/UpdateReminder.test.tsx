import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { lampHomeWidgets } from '../lamps/lampHomeWidgets';
import { registerWidgets } from '../widgets/widgetRegistry';
import { DevicesScreen } from './homeTabs';

registerWidgets(lampHomeWidgets); // the tiles of lamps

describe('after the setup of a lamp', () => {
  const reminder = page.getByText('Update Available for New Device');
  const updateForLamp = { localDeviceId: 'lamp', updates: [], isSelected: false };

  beforeEach(async () => {
    // The setup has asked for a reminder, but the app hasn't looked for updates yet.
    useUpdateQueueStore.setState({
      isUpdateReminderVisible: true,
      updateReminderDeviceIds: ['lamp'],
      queue: {},
    });
    const home = openTestControls();
    home.addDevice('lamp', {});
    await showScreens(home, { Devices: <DevicesScreen /> });
  });

  it('the list of devices shows a reminder if the lamp needs an update', async () => {
    await expect.element(page.getByText('lamp', { exact: true })).toBeVisible();
    expect(reminder.query()).toBeNull();

    useUpdateQueueStore.setState({ queue: { lamp: updateForLamp } });

    await expect.element(reminder).toBeVisible();
  });

  it('the user is reminded of the lamp again after closing a reminder', async () => {
    useUpdateQueueStore.setState({ queue: { lamp: updateForLamp } });

    await page.getByRole('button', { name: 'Close' }).click();
    await expect.element(reminder).not.toBeInTheDocument();

    useUpdateQueueStore.getState().setIsUpdateReminderVisible(true); // the next reminder is due

    await expect.element(reminder).toBeVisible();
  });
});
