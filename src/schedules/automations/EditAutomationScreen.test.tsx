import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { chooseDevices } from '#/effects/testing/choose';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { lampsAtNoon, refusedAsDuplicate } from '../testing/automations';
import { AutomationScreen } from './AutomationScreen';
import { EditActionScreen } from './EditActionScreen';
import { EditAutomationScreen } from './EditAutomationScreen';

const screens = {
  List: AutomationScreen,
  [ModalRoute.EDIT_AUTOMATION]: EditAutomationScreen,
  [ModalRoute.EDIT_ACTION]: EditActionScreen,
  [ModalRoute.SELECT_DEVICES]: EmptyScreen, // `chooseDevices` replaces what the user does there
};

let home: ReturnType<typeof openTestControls>;
const saveInCloud = vi.spyOn(AutomationService, 'saveAutomation');
const nameInput = page.getByLabelText('Name').last(); // that of the open screen, which is on top of the others
const save = button('Save automation');

/** An automation that switches a lamp on at noon. Its only action is called "Light". */
const lunch = lampsAtNoon('Lunch');
/** The same with a second lamp, which the user has removed from the home. */
const lunchWithRemovedLamp = lampsAtNoon('Lunch', ['lamp', 'removed lamp']);

beforeEach(async () => {
  saveInCloud.mockReset().mockResolvedValue(undefined);
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('vacuum', {}, { onboardingComplete: true, productId: ProductIds.ZR2 });
  await showScreens(home, screens);
});

// An action has only one kind of device, so the app splits it into one for lamps and one for vacuums. Both are called
// "Light", like the old one.
describe('if the user adds a vacuum to an action for lamps', () => {
  const lampAction = {
    name: 'Light',
    entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
    service: { deviceType: 'light', state: { status: 'on', fade: { in: 0 } } },
  };
  const vacuumAction = {
    name: 'Light',
    service: { deviceType: 'vacuumrobot', state: { cleaning: 'off' } }, // what a new action for vacuums does by default
  };

  it('the automation gets one action for the lamp and one for the vacuum', async () => {
    await openAutomation(lunch);
    await chooseLampAndVacuum();

    expect(storedLunch()?.actions).toMatchObject([lampAction, vacuumAction]);
  });

  it('the action for lamps loses a lamp that was removed', async () => {
    await openAutomation(lunchWithRemovedLamp);
    await chooseLampAndVacuum();
    expect(storedLunch()?.actions).toMatchObject([lampAction, vacuumAction]);
  });

  it('the name, triggers and conditions of the automation stay the same', async () => {
    await openAutomation(lunch);
    await chooseLampAndVacuum();
    expect(storedLunch()).toStrictEqual({ ...lunch, actions: expect.any(Array) });
  });

  it('an outdated `soundEnabled` is removed, because no action plays a sound', async () => {
    await openAutomation({ ...lunch, soundEnabled: true });
    await chooseLampAndVacuum();
    // `lunch` has no `soundEnabled`.
    expect(storedLunch()).toStrictEqual({ ...lunch, actions: expect.any(Array) });
  });

  async function chooseLampAndVacuum() {
    await userEvent.click(page.getByRole('button', { name: /^Light/ }));
    await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
    const { lamp, vacuum } = home.store.getState().devices;
    chooseDevices([lamp!, vacuum!]);
    await userEvent.click(button('Save action'));
    await userEvent.click(save);
    await expect.poll(openScreen).toBe('List');
  }
});

it('changes of another phone survive if this user only renames the automation', async () => {
  await openAutomation(lunch);
  await userEvent.fill(nameInput, 'Dinner');
  const changedByOtherPhone = { ...lunch, isEnabled: false, triggers: [], soundEnabled: true };
  home.store.dispatch(automationActions.updateAutomation(changedByOtherPhone));

  await userEvent.click(save);

  await expect.poll(storedLunch).toEqual({ ...changedByOtherPhone, name: 'Dinner' });
});

// Only the vacuum isn't in an action yet. Subtracting the two lamps of the action from the two devices at home would give 0.
it('a removed lamp in an action doesn’t change the number of available devices', async () => {
  await openAutomation(lunchWithRemovedLamp);
  await expect.element(page.getByText('Available devices: 1')).toBeVisible();
  await expect.element(page.getByText('Add new action')).toBeVisible();
});

it('an automation can’t be saved after another phone has removed its only device', async () => {
  await openAutomation(lunch);
  await expect.element(save).toBeEnabled();

  home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices.lamp!));

  const action = page.getByRole('button', { name: /^Light/ });
  await expect.element(action).not.toBeInTheDocument();
  await expect.element(save).toBeDisabled();
});

describe('if the cloud refuses a change because of a duplicate trigger,', () => {
  beforeEach(async () => {
    await openAutomation(lunch);
    await userEvent.fill(nameInput, 'Dinner');
    saveInCloud.mockRejectedValueOnce(refusedAsDuplicate);
    await userEvent.click(save);
    await expect.element(page.getByRole('alertdialog', { name: 'Duplicate trigger' })).toBeVisible();
    await userEvent.click(button('OK'));
    saveInCloud.mockClear();
  });

  it('the form stays open with the change, which isn’t stored', async () => {
    await expect.element(nameInput).toHaveValue('Dinner');
    expect(storedLunch()?.name).toBe('Lunch');
  });

  it('the user can save again, but only once by a double tap', async () => {
    await userEvent.dblClick(save);
    await expect.poll(() => storedLunch()?.name).toBe('Dinner');
    expect(saveInCloud).toHaveBeenCalledOnce();
  });
});

/** Stores an automation, and opens it from the list. */
async function openAutomation(automation: Automation) {
  home.store.dispatch(automationActions.addAutomation(automation));
  await userEvent.click(button(automation.name));
}

function storedLunch() {
  return home.store.getState().automations[lunch.id];
}
