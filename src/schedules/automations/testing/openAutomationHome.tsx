import { expect, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { createDeferred } from '#/core/testing/createDeferred';
import { deviceActions } from '#/devices/devicesSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { chooseDevices } from '#/effects/testing/choose';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { refusedAsDuplicate } from '../../testing/automations';
import { AutomationScreen } from '../AutomationScreen';
import { EditActionScreen } from '../EditActionScreen';
import { EditAutomationScreen } from '../EditAutomationScreen';

/** Opens the list of automations in a home without devices. The cloud saves every automation. */
export async function openAutomationHome() {
  const saveInCloud = vi.spyOn(AutomationService, 'saveAutomation');
  saveInCloud.mockReset().mockResolvedValue(undefined);
  const home = openTestControls();
  await showScreens(home, {
    List: AutomationScreen,
    [ModalRoute.EDIT_AUTOMATION]: EditAutomationScreen,
    [ModalRoute.EDIT_ACTION]: EditActionScreen,
    [ModalRoute.SELECT_DEVICES]: EmptyScreen,
  });

  const getDevice = (id: string) => home.store.getState().devices[id]!;

  return {
    saveInCloud,
    saveButton: button('Save automation'),
    /** The name in the open form, which is on top of the list. */
    nameField: page.getByLabelText('Name').last(),

    addLamp: (id: string) => home.addDevice(id, {}, { onboardingComplete: true }),
    addVacuum: (id: string) =>
      home.addDevice(id, {}, { onboardingComplete: true, productId: ProductIds.ZR2 }),

    /** Stores an automation, and opens its form from the list. */
    async openAutomation(automation: Automation) {
      home.store.dispatch(automationActions.addAutomation(automation));
      await userEvent.click(button(automation.name));
    },

    /** Selects devices for an action of the open automation, in place of those that it had. */
    async selectDevicesOfAction(action: string, deviceIds: string[]) {
      await userEvent.click(button(new RegExp(`^${action}`)));
      await userEvent.click(button(/^Devices/));
      chooseDevices(deviceIds.map(getDevice));
      await userEvent.click(button('Save action'));
    },

    /** Removes an action from the open automation. Its button is covered until the user swipes the action aside. */
    removeAction(action: string) {
      (button(`Remove ${action}`).element() as HTMLElement).click();
    },

    async save() {
      await userEvent.click(button('Save automation'));
      await expect.poll(openScreen).toBe('List');
    },

    /** The cloud answers the next request only when the test calls `resolve`. */
    delayAnswerOfCloud() {
      const answer = createDeferred();
      saveInCloud.mockReturnValueOnce(answer.promise);
      return answer;
    },

    /** Presses "Save", and closes the message that another automation has the same trigger. */
    async saveAndGetRefused() {
      saveInCloud.mockRejectedValueOnce(refusedAsDuplicate);
      await userEvent.click(button('Save automation'));
      await expect.element(page.getByRole('alertdialog', { name: 'Duplicate trigger' })).toBeVisible();
      await userEvent.click(button('OK'));
    },

    otherPhoneSaves(automation: Automation) {
      home.store.dispatch(automationActions.updateAutomation(automation));
    },
    otherPhoneRemovesDevice(id: string) {
      home.store.dispatch(deviceActions.removeDevice(getDevice(id)));
    },

    /** Returns an automation as the phone has stored it. */
    getStored: ({ id }: Automation) => home.store.getState().automations[id],
  };
}

export type AutomationHome = Awaited<ReturnType<typeof openAutomationHome>>;
