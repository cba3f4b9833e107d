import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { button, getOpenScreen } from '#/control/testing/showScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { effectsCloud } from '../testing/effectsCloud';
import {
  BLUE_STEP,
  nameField,
  RED_STEP,
  save,
  saveButton,
  showEffectScreens,
  siren,
  steps,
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

  const onlyBlue = { colors: ['#0000FF'], commands: BLUE_STEP };
  effectsCloud.store([{ ...siren, ...onlyBlue }]);
  await save();

  expect(effectsCloud.effects).toEqual([{ ...siren, ...onlyBlue, label: 'Alarm' }]);
});

it('a copy gets the new name in the editor, but the original keeps its old one', async () => {
  await openEffect(sirenWithSound);
  await userEvent.fill(nameField, 'Alarm');
  await button('Duplicate effect').click();
  await expect.poll(getOpenScreen).toBe(Route.TAB);

  const copy = { id: 100, label: 'Alarm copy', commands: RED_STEP + BLUE_STEP, sound: winter };
  expect(effectsCloud.effects).toEqual([sirenWithSound, expect.objectContaining(copy)]);
});

describe('an effect whose steps the user has removed', () => {
  const copyButton = button('Duplicate effect');

  beforeEach(async () => {
    await openEffect(siren);
    await expect.element(saveButton).toBeEnabled();
    await expect.element(copyButton).toBeEnabled();

    // The buttons are covered until the user swipes the steps aside.
    const removeButtons = page.getByRole('button', { name: 'Remove', exact: true }).elements();
    for (const remove of removeButtons) (remove as HTMLElement).click();
    await expect.element(steps).not.toBeInTheDocument();
  });

  it('can’t be saved or copied', async () => {
    await expect.element(saveButton).toBeDisabled();
    await expect.element(copyButton).toBeDisabled();
  });

  it('can be copied again after "undo" has restored the steps', async () => {
    await button('undo').click();
    await button('undo').click();

    await expect.element(copyButton).toBeEnabled();
    await expect.element(steps.first()).toHaveTextContent('R255G0B0');
    await expect.element(steps.last()).toHaveTextContent('R0G0B255');
  });
});

/** Stores an effect on the phone and in the cloud, and opens it in the editor. */
async function openEffect(effect: Effect) {
  effectsCloud.store([effect]);
  home.store.dispatch(effectActions.updateEffect(effect));
  navigate(ModalRoute.EDIT_EFFECT, { effectId: effect.id });
  await expect.element(nameField).toHaveValue(effect.label);
}
