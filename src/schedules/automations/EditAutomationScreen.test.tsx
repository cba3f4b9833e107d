import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import {
  button,
  chooseOnOpenScreen,
  EmptyScreen,
  openScreen,
  showScreens,
} from '#/effects/testing/showScreens';
import { duplicateTrigger, lampsAtNoon } from '../testing/automations';
import { AutomationScreen } from './AutomationScreen';
import { EditActionScreen } from './EditActionScreen';
import { EditAutomationScreen } from './EditAutomationScreen';

const screens = {
  List: AutomationScreen,
  [ModalRoute.EDIT_AUTOMATION]: EditAutomationScreen,
  [ModalRoute.EDIT_ACTION]: EditActionScreen,
  [ModalRoute.SELECT_DEVICES]: EmptyScreen,
};

let home: ReturnType<typeof openTestControls>;
const saveInCloud = vi.spyOn(AutomationService, 'saveAutomation');
const nameInput = page.getByLabelText('Name').last();

const lunch = lampsAtNoon('Lunch');
const lunchWithRemovedLamp = lampsAtNoon('Lunch', ['lamp', 'removed lamp']);

beforeEach(async () => {
  saveInCloud.mockReset().mockResolvedValue(undefined);
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('vacuum', {}, { onboardingComplete: true, productId: ProductIds.ZR2 });
  await showScreens(home, screens);
});

describe('choosing other devices for an action', () => {
  beforeEach(async () => {
    await openAutomation({ ...lunchWithRemovedLamp, soundEnabled: true });
    await userEvent.click(page.getByRole('button', { name: /^Light/ }));
    await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
    const { lamp, vacuum } = home.store.getState().devices;
    chooseOnOpenScreen('handleSelectDevices', [lamp, vacuum]);
    await userEvent.click(button('Save action'));
    await userEvent.click(button('Save automation'));
    await expect.poll(openScreen).toBe('List');
  });

  it('replaces the old devices, with one action for each type of device', () => {
    expect(stored()?.actions).toMatchObject([
      {
        name: 'Light',
        entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
        service: { deviceType: 'light', state: { status: 'on', fade: { in: 0 } } },
      },
      { name: 'Light', service: { deviceType: 'vacuumrobot', state: { cleaning: 'off' } } },
    ]);
  });

  it('keeps everything else, except the sound, which no action plays any more', () => {
    const { actions: _, ...rest } = lunch;
    expect(stored()).toStrictEqual({ ...rest, actions: expect.anything() });
  });
});

it('keeps the changes of another phone if the user only renames the automation', async () => {
  await openAutomation(lunch);
  await userEvent.fill(nameInput, 'Dinner');
  const changedByOtherPhone = { ...lunch, isEnabled: false, triggers: [], soundEnabled: true };
  home.store.dispatch(automationActions.updateAutomation(changedByOtherPhone));

  await userEvent.click(button('Save automation'));

  await expect.poll(stored).toEqual({ ...changedByOtherPhone, name: 'Dinner' });
});

it('still counts all available devices if an action contains a removed one', async () => {
  await openAutomation(lunchWithRemovedLamp);

  await expect.element(page.getByText('Available devices: 1')).toBeVisible();
  await expect.element(page.getByText('Add new action')).toBeVisible();
});

it('drops a device that another phone removes, and cannot save an automation without any', async () => {
  await openAutomation(lunch);
  await expect.element(button('Save automation')).toBeEnabled();

  home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices.lamp!));

  await expect.element(page.getByRole('button', { name: /^Light/ })).not.toBeInTheDocument();
  await expect.element(button('Save automation')).toBeDisabled();
});

describe('an automation that the cloud refuses', () => {
  beforeEach(async () => {
    await openAutomation(lunch);
    await userEvent.fill(nameInput, 'Dinner');
    saveInCloud.mockRejectedValueOnce(duplicateTrigger);
    await userEvent.click(button('Save automation'));
    await expect.element(page.getByRole('alertdialog', { name: 'Duplicate trigger' })).toBeVisible();
    await userEvent.click(button('OK'));
  });

  it('is not stored, and its form stays open with its content', async () => {
    await expect.element(nameInput).toHaveValue('Dinner');
    expect(stored()?.name).toBe('Lunch');
  });

  it('can be saved again, but only once by a double tap', async () => {
    await userEvent.dblClick(button('Save automation'));

    await expect.poll(() => stored()?.name).toBe('Dinner');
    expect(saveInCloud).toHaveBeenCalledTimes(2);
  });
});

/** Stores an automation, and opens it from the list. */
async function openAutomation(automation: Automation) {
  home.store.dispatch(automationActions.addAutomation(automation));
  await userEvent.click(button(automation.name));
}

function stored() {
  return home.store.getState().automations[lunch.id];
}
