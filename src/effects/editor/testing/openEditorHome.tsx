import { expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, scenes } from '#/devices/effects/effectsSlice';
import { REPEAT } from '#/devices/testing/scripts';
import { effectsCloud } from '../../testing/effectsCloud';
import { button, EmptyScreen, openScreen, showScreens } from '../../testing/showScreens';
import { AddNewEffectScreen } from '../AddNewEffectScreen';
import { EditEffectScreen } from '../EditEffectScreen';

/** Effects are made for one of these kinds. */
const families = {
  'colour lamps': { rgb_cwww: true },
  'white lamps': { cwww: true },
  'LED shields': { rgb: true },
};

/**
 * Opens a home without devices, and the screens on which users create and edit effects. The test has to replace the
 * app's API by `effectsCloud`.
 */
export async function openEditorHome() {
  effectsCloud.reset();
  const home = openTestControls();
  await showScreens(home, {
    [Route.TAB]: EmptyScreen,
    [ModalRoute.ADD_EFFECT]: AddNewEffectScreen,
    [ModalRoute.EDIT_EFFECT]: EditEffectScreen,
    [ModalRoute.IMPORT_EFFECT]: EmptyScreen,
  });

  const saveButton = button('Save');
  const nameField = page.getByRole('textbox', { name: 'Name', exact: true });
  const getEffects = () => home.store.getState().effects.list;

  async function untilClosed() {
    await expect.poll(openScreen).toBe(Route.TAB);
  }

  return {
    saveButton,
    nameField,
    untilClosed,

    /** Adds a lamp that plays an effect after a single command. */
    addLamp(id: string, state: DeviceState = {}) {
      home.addDevice(id, state, { firmwareVersion: 'V1.1.1.310' });
    },

    /** Opens the editor for a new effect, which has one step. */
    async openNewEffect(lamps: keyof typeof families) {
      navigate(ModalRoute.ADD_EFFECT, families[lamps]);
      await expect.poll(listSteps).toHaveLength(1);
    },
    /** Opens an effect in its editor. `lamp` is the lamp on whose screen the user has selected the effect. */
    async openEffect({ id, label }: Effect, { lamp }: { lamp?: string } = {}) {
      navigate(ModalRoute.EDIT_EFFECT, { effectId: id, localDeviceId: lamp });
      await expect.element(nameField).toHaveValue(label);
    },

    async addStep() {
      const { length } = listSteps();
      await button('Add color').click();
      await expect.poll(listSteps).toHaveLength(length + 1);
    },
    /** Removes all steps. Their buttons are covered until the user swipes the steps aside. */
    async removeAllSteps() {
      const buttons = page.getByRole('button', { name: 'Remove', exact: true }).elements();
      for (const remove of buttons) (remove as HTMLElement).click();
      await expect.poll(listSteps).toEqual([]);
    },
    /** Returns the texts of all steps: their channels and durations. */
    listSteps,

    /** Opens the only step of an effect for colour lamps. */
    async openStep() {
      const nameOfColdWhite = 'CW';
      await button(new RegExp(nameOfColdWhite)).click();
    },
    /** Types into a field of the open step: "HEX", "red", "green" or "blue". */
    async typeColor(field: string, text: string) {
      await userEvent.fill(page.getByRole('textbox', { name: field, exact: true }), text);
    },
    /** Returns the colour of the only step, whose text is similar to "R255G136B0CW0%WW0%5s". */
    getColor() {
      const [step] = listSteps();
      const [red, green, blue] = /R(\d+)G(\d+)B(\d+)/.exec(step!)!.slice(1).map(Number);
      return { red, green, blue };
    },
    /** Replaces the five seconds on the keypad for durations, whose last two digits are hundredths. */
    async setDurationToTwoSeconds() {
      await button('00:00:05:00').click();
      for (const key of ['backspace', 'backspace', 'backspace', '2', '00']) await button(key).click();
      await button('Set time').click();
    },

    /** Saves the open effect, and waits until its editor has closed. */
    async save() {
      await saveButton.click();
      await untilClosed();
    },
    /** Tries to save the open effect. The cloud refuses it, and the app's API tells the user about that. */
    async saveAndGetRefused() {
      effectsCloud.refuseNextSave();
      await saveButton.click();
      await expect.poll(() => effectsCloud.api.addUpdateEffects.mock.calls.length).toBe(1);
      await expect.element(saveButton).toBeEnabled();
      expect(document.querySelector('[role=alertdialog]'), 'a second message').toBeNull();
    },
    /** Tries to save the open effect. The app can't read the other effects from the cloud, which it does first. */
    async saveWithoutConnection() {
      effectsCloud.failNextRead();
      await saveButton.click();
      await button('OK').click();
      await expect.element(saveButton).toBeEnabled();
    },
    /** Tries to save the open effect. The cloud saves it, but the app doesn't receive the response. */
    async saveAndLoseResponse() {
      effectsCloud.loseNextResponse();
      await saveButton.click();
      await button('OK').click();
      await expect.element(saveButton).toBeEnabled();
    },

    /** Stores an effect on the phone and in the cloud. */
    storeEffect(effect: Effect) {
      effectsCloud.store([effect]);
      home.store.dispatch(effectActions.updateEffect(effect));
    },
    otherPhoneSaves(effect: Effect) {
      effectsCloud.store([effect]);
    },
    /** Returns an effect as the phone has stored it. */
    getStored: ({ id }: Effect) => getEffects().find((effect) => effect.id === id),
    /** Returns the effects that don't come with the app. Throws if one of the others has changed. */
    getNewEffects: () => ({
      inCloud: withoutScenes(effectsCloud.effects),
      onPhone: withoutScenes(getEffects()),
    }),

    /** Returns what lamps have received since the last call, such as "lamp plays Romantic". */
    takeCommands: () =>
      home.takeSent().map(([lamp, message]) => {
        if (message.type === 'request') {
          expect(message).toEqual({ type: 'request', active_scene: '0' });
          return `${lamp} has no active effect`;
        }
        const effect = getEffects().find(({ id }) => String(id) === message.scene)!;
        const commands = effect.commands + REPEAT;
        expect(message).toEqual({
          type: 'routine',
          action: 'routine_run',
          id: '0',
          scene: message.scene,
          commands,
        });
        return `${lamp} plays ${effect.label}`;
      }),
  };
}

export type EditorHome = Awaited<ReturnType<typeof openEditorHome>>;

function listSteps() {
  return [...document.querySelectorAll('[aria-expanded]')].map((step) => step.textContent);
}

function withoutScenes(effects: readonly Effect[]) {
  expect(effects.slice(0, scenes.length)).toEqual(scenes);
  return effects.slice(scenes.length);
}
