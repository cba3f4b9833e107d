import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openScreen } from '#/effects/testing/showScreens';
import { lampsAtNoon } from '../testing/automations';
import { type AutomationHome, openAutomationHome } from './testing/openAutomationHome';

/** An automation with the action "Light", which switches the lamp on at noon. */
const lunch = lampsAtNoon('Lunch', ['lamp']);

let home: AutomationHome;

beforeEach(async () => {
  home = await openAutomationHome();
  home.addLamp('lamp');
});

it('a new name doesn’t undo changes from another phone', async () => {
  await home.openAutomation(lunch);
  await userEvent.fill(home.nameField, 'Dinner');

  const fromOtherPhone = { ...lunch, isEnabled: false, triggers: [], soundEnabled: true };
  home.otherPhoneSaves(fromOtherPhone);
  await home.save();

  expect(home.getStored(lunch)).toEqual({ ...fromOtherPhone, name: 'Dinner' });
});

it('a double tap saves an automation only once', async () => {
  await home.openAutomation(lunch);
  await userEvent.fill(home.nameField, 'Dinner');

  const answer = home.delayAnswerOfCloud();
  await userEvent.dblClick(home.saveButton);
  answer.resolve();

  await expect.poll(() => home.getStored(lunch)?.name).toBe('Dinner');
  await expect.poll(openScreen).toBe('List');
  expect(home.saveInCloud).toHaveBeenCalledOnce();
});

it('if the cloud refuses a new name, it stays in the form, and the user can try again', async () => {
  await home.openAutomation(lunch);
  await userEvent.fill(home.nameField, 'Dinner');

  await home.saveAndGetRefused();
  await expect.element(home.nameField).toHaveValue('Dinner');
  expect(home.getStored(lunch)?.name).toBe('Lunch');

  await home.save();
  expect(home.getStored(lunch)?.name).toBe('Dinner');
});

describe('the only lamp at home', () => {
  it('isn’t available for another action if the automation already uses it', async () => {
    await home.openAutomation(lampsAtNoon('Lunch', ['lamp']));

    await expect.element(page.getByText('Available devices: 0')).toBeVisible();
    await expect.element(page.getByText('Add new action')).not.toBeInTheDocument();
  });

  it('is available if the automation only uses a lamp that is no longer at home', async () => {
    await home.openAutomation(lampsAtNoon('Lunch', ['removed lamp']));

    await expect.element(page.getByText('Available devices: 1')).toBeVisible();
    await expect.element(page.getByText('Add new action')).toBeVisible();
  });
});

it('an automation can’t be saved after another phone has removed its only lamp', async () => {
  await home.openAutomation(lunch);
  await expect.element(home.saveButton).toBeEnabled();

  home.otherPhoneRemovesDevice('lamp');

  const action = page.getByRole('button', { name: /^Light/ });
  await expect.element(action).not.toBeInTheDocument();
  await expect.element(home.saveButton).toBeDisabled();
});

// Only automations that play a sound have the field `soundEnabled`.
it('an automation loses `soundEnabled` when the user removes its only sound', async () => {
  const rain = { name: 'Rain', entityInfo: [], audio: { natureSound: { id: 1 } } };
  const lunchWithRain = { ...lunch, actions: [...lunch.actions, rain], soundEnabled: true };
  await home.openAutomation(lunchWithRain);

  home.removeAction('Rain');
  await home.save();

  expect(home.getStored(lunch)).not.toHaveProperty('soundEnabled');
  expect(home.getStored(lunch)).toStrictEqual(lunch);
});
