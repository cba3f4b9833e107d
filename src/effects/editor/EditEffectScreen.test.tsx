import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { getOpenScreen } from '#/control/testing/showScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { button } from '#/ui/testing/button';
import { effectsCloud } from '../testing/effectsCloud';
import {
  BLUE_SCRIPT,
  FIRST_FREE_ID,
  nameField,
  removeFirstStep,
  save,
  showEffectScreens,
  siren,
} from './testing/effectEditor';

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

const winter = natureSounds.find(({ title }) => title.en === 'Winter')!;
const sirenWithSound: Effect = { ...siren, sound: winter };

let home: Awaited<ReturnType<typeof showEffectScreens>>;

beforeEach(async () => {
  home = await showEffectScreens();
});

it('an effect loses only its sound if the user removes the sound', async () => {
  await openEffect(sirenWithSound);

  await button('Remove Winter').click();
  await save();

  expect(effectsCloud.effects).toStrictEqual([siren]);
  expect(home.store.getState().effects.list).toEqual([siren]);
});

it('a new name doesn’t undo new steps from another phone', async () => {
  await openEffect(siren);
  await userEvent.fill(nameField, 'Alarm');

  const onlyBlue = { colors: ['#0000FF'], commands: BLUE_SCRIPT };
  effectsCloud.store([{ ...siren, ...onlyBlue }]);
  await save();

  expect(effectsCloud.effects).toEqual([{ ...siren, ...onlyBlue, label: 'Alarm' }]);
});

it('a copy gets the new name in the editor, but the original keeps its old one', async () => {
  await openEffect(sirenWithSound);
  await userEvent.fill(nameField, 'Alarm');
  await button('Duplicate effect').click();
  await expect.poll(getOpenScreen).toBe(Route.TAB);

  const copy = { id: FIRST_FREE_ID, label: 'Alarm copy', commands: siren.commands, sound: winter };
  expect(effectsCloud.effects).toEqual([sirenWithSound, expect.objectContaining(copy)]);
});

it('an effect can’t be saved or copied while all its steps are removed', async () => {
  await openEffect(siren);
  await expect.element(button('Save')).toBeEnabled();
  await expect.element(button('Duplicate effect')).toBeEnabled();

  await removeFirstStep();
  await removeFirstStep();

  await expect.element(button('Save')).toBeDisabled();
  await expect.element(button('Duplicate effect')).toBeDisabled();

  await button('undo').click();

  await expect.element(button('Save')).toBeEnabled();
  await expect.element(button('Duplicate effect')).toBeEnabled();
});

/** Stores an effect on the phone and in the cloud, and opens it in the editor. */
async function openEffect(effect: Effect) {
  effectsCloud.store([effect]);
  home.store.dispatch(effectActions.updateEffect(effect));
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id });
  await expect.element(nameField).toHaveValue(effect.label);
}
