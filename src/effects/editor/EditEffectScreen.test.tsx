import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep } from '#/devices/testing/scripts';
import { effectsCloud, FIRST_FREE_ID } from '../testing/effectsCloud';
import { button } from '../testing/showScreens';
import { type EditorHome, openEditorHome } from './testing/openEditorHome';

// An effect is a list of steps, each with a colour and a duration. It can also have a sound.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** An effect that comes with the app, and has no sound. */
const romantic = scenes.find(({ label }) => label === 'Romantic')!;
/** An effect that comes with the app, and has a sound. */
const fireplace = scenes.find(({ label }) => label === 'Fireplace')!;

let home: EditorHome;

beforeEach(async () => {
  home = await openEditorHome();
});

it('an effect loses only its sound if the user removes the sound', async () => {
  const winter = natureSounds.find(({ title }) => title.en === 'Winter')!;
  home.storeEffect({ ...romantic, sound: winter });
  await home.openEffect(romantic);

  await button('Remove Winter').click();
  await home.save();

  expect(effectsCloud.find(romantic.id)).not.toHaveProperty('sound');
  expect(home.getStored(romantic)).toEqual(romantic);
});

it('a new name doesn’t undo new steps from another phone', async () => {
  await home.openEffect(romantic);
  await userEvent.fill(home.nameField, 'Blue hour');

  const blueStep = { colors: ['#0000FF'], commands: lampStep({ blue: FULL, fade: 0, wait: 1000 }) };
  home.otherPhoneSaves({ ...romantic, ...blueStep });
  await home.save();

  expect(effectsCloud.find(romantic.id)).toMatchObject({ label: 'Blue hour', ...blueStep });
});

it('a copy gets the new name in the editor, but the original keeps its old one', async () => {
  await home.openEffect(fireplace);
  await userEvent.fill(home.nameField, 'Hearth');
  await button('Duplicate effect').click();
  await home.untilClosed();

  expect(effectsCloud.find(fireplace.id)).toEqual(fireplace);
  expect(home.getNewEffects().inCloud).toMatchObject([
    { id: FIRST_FREE_ID, label: 'Hearth copy', sound: { id: fireplace.sound!.id } },
  ]);
});

describe('an effect whose steps the user has removed', () => {
  const copyButton = button('Duplicate effect');

  it('can’t be saved or copied', async () => {
    await home.openEffect(romantic);
    await expect.element(home.saveButton).toBeEnabled();
    await expect.element(copyButton).toBeEnabled();

    await home.removeAllSteps();
    await expect.element(home.saveButton).toBeDisabled();
    await expect.element(copyButton).toBeDisabled();
  });

  it('can be copied again after "undo" has restored the steps', async () => {
    await home.openEffect(romantic);
    const steps = home.listSteps();
    await home.removeAllSteps();

    for (const _ of steps) await button('undo').click();

    await expect.element(copyButton).toBeEnabled();
    expect(home.listSteps()).toEqual(steps);
  });
});
