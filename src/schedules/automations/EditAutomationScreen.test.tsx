import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { button, showScreens } from '#/effects/testing/showScreens';
import { lampsAtNoon, refusedAsDuplicate } from '../testing/automations';
import { AutomationScreen } from './AutomationScreen';
import { EditAutomationScreen } from './EditAutomationScreen';

const saveInCloud = vi.spyOn(AutomationService, 'saveAutomation');
const nameField = page.getByLabelText('Name').last(); // that of the open screen, which is on top of the list
const saveButton = button('Save automation');

const lunch = lampsAtNoon('Lunch', ['lamp']);

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  saveInCloud.mockReset().mockResolvedValue(undefined);
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  await showScreens(home, { List: AutomationScreen, [ModalRoute.EDIT_AUTOMATION]: EditAutomationScreen });
});

function stored({ id }: Automation) {
  return home.store.getState().automations[id];
}

/** Stores an automation, and opens its form from the list. */
async function storeAndOpen(automation: Automation) {
  home.store.dispatch(automationActions.addAutomation(automation));
  await userEvent.click(button(automation.name));
}

it('a new name doesn’t undo changes from another phone', async () => {
  await storeAndOpen(lunch);
  await userEvent.fill(nameField, 'Dinner');

  const changedByOtherPhone = { ...lunch, isEnabled: false, triggers: [], soundEnabled: true };
  home.store.dispatch(automationActions.updateAutomation(changedByOtherPhone));
  await userEvent.click(saveButton);

  await expect.poll(() => stored(lunch)).toEqual({ ...changedByOtherPhone, name: 'Dinner' });
});

it('a new lamp is available for an action, even if the automation also has a removed lamp', async () => {
  home.addDevice('new lamp', {}, { onboardingComplete: true });

  await storeAndOpen(lampsAtNoon('Lunch', ['lamp', 'removed lamp']));

  await expect.element(page.getByText('Available devices: 1')).toBeVisible();
  await expect.element(page.getByText('Add new action')).toBeVisible();
});

it('an automation can’t be saved after another phone has removed its only lamp', async () => {
  await storeAndOpen(lunch);
  await expect.element(saveButton).toBeEnabled();

  home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices.lamp!));

  const action = page.getByRole('button', { name: /^Light/ });
  await expect.element(action).not.toBeInTheDocument();
  await expect.element(saveButton).toBeDisabled();
});

describe('when the cloud has refused a renamed automation because of its trigger,', () => {
  beforeEach(async () => {
    await storeAndOpen(lunch);
    saveInCloud.mockRejectedValueOnce(refusedAsDuplicate);
    await userEvent.fill(nameField, 'Dinner');
    await userEvent.click(saveButton);
    await expect.element(page.getByRole('alertdialog', { name: 'Duplicate trigger' })).toBeVisible();
    await userEvent.click(button('OK'));
  });

  it('the new name stays in the form, but isn’t stored', async () => {
    await expect.element(nameField).toHaveValue('Dinner');
    expect(stored(lunch)?.name).toBe('Lunch');
  });

  it('a double tap on the button saves the automation once', async () => {
    saveInCloud.mockClear();
    await userEvent.dblClick(saveButton);

    await expect.poll(() => stored(lunch)?.name).toBe('Dinner');
    expect(saveInCloud).toHaveBeenCalledOnce();
  });
});
