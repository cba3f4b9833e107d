import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { useDialogs } from '#/platform/dialogs';
import { button } from '#/ui/testing/button';
import { effectsCloud } from '../../testing/effectsCloud';
import { AddNewEffectScreen } from '../AddNewEffectScreen';
import { EditEffectScreen } from '../EditEffectScreen';

/*
 * The screens on which users create and edit effects. An effect is a list of steps, each with a colour and a duration.
 * A test file also needs this line, because the screens save effects in the cloud:
 *
 *     vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));
 */

/** The scripts of two steps, which show a colour for a second. */
export const RED_SCRIPT = '5ch 65535 0 0 0 0 65535 0;p 1000;';
export const BLUE_SCRIPT = '5ch 0 0 65535 0 0 65535 0;p 1000;';

/** The only effect at first, on the phone and in the cloud. */
export const siren: Effect = {
  id: 150,
  label: 'Siren',
  colors: ['#dd0000', '#0000dd'], // not exactly those of the steps, so tests notice if the editor replaces them
  commands: RED_SCRIPT + BLUE_SCRIPT,
  rgb_cwww: true,
};

/** The id that the app gives to the next new effect, because it is the lowest possible one. */
export const FIRST_FREE_ID = 100;

export const nameField = page.getByRole('textbox', { name: 'Name', exact: true });

export async function showEffectScreens() {
  useDialogs.setState({ dialogs: [] }); // a failed test can leave one open
  effectsCloud.reset([siren]);
  const home = openTestControls();
  home.store.dispatch(effectActions.setEffects([siren]));
  await showScreens(home, {
    [Route.TAB]: null,
    [ModalRoute.ADD_EFFECT]: <AddNewEffectScreen />,
    [ModalRoute.EDIT_EFFECT]: <EditEffectScreen />,
    [ModalRoute.IMPORT_EFFECT]: null,
  });
  return home;
}

/** Removes the first step. Its button is covered until the user swipes the step aside. */
export async function removeFirstStep() {
  const removeButton = page.getByRole('button', { name: 'Remove', exact: true }).first().element();
  (removeButton as HTMLElement).click();
  await expect.poll(() => removeButton.isConnected).toBe(false);
}

export async function save() {
  await button('Save').click();
  await expect.poll(getOpenScreen).toBe(Route.TAB);
}

/** Tries to save after the test has prepared a failure of the cloud, and closes the only error message. */
export async function failToSave() {
  await button('Save').click();
  await button('OK').click();
  await expect.element(button('Save')).toBeEnabled();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
}
