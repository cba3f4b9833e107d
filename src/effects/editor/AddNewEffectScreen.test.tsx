import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FULL, lampStep } from '#/devices/testing/scripts';
import { chooseScene } from '../testing/choose';
import { FIRST_FREE_ID } from '../testing/effectsCloud';
import { button } from '../testing/showScreens';
import { type EditorHome, openEditorHome } from './testing/openEditorHome';

// An effect is a list of steps, each with a colour and a duration. A new effect has one step.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

let home: EditorHome;

beforeEach(async () => {
  home = await openEditorHome();
});

describe('a new effect', () => {
  beforeEach(() => home.openNewEffect('colour lamps'));

  it('can be saved once it has a name', async () => {
    await expect.element(home.saveButton).toBeDisabled();

    await userEvent.fill(home.nameField, '  ');
    await expect.element(home.saveButton).toBeDisabled();

    await userEvent.fill(home.nameField, 'Mine');
    await expect.element(home.saveButton).toBeEnabled();
  });

  it('is saved with the colour and the duration of its step', async () => {
    await userEvent.fill(home.nameField, 'Mine');
    await home.openStep();
    await home.typeColor('HEX', 'FF8000');
    await home.setDurationToTwoSeconds();
    await home.save();

    const orange = { red: FULL, green: 32_896, blue: 0 }; // in hexadecimal, 32896 is 8080
    expect(home.getNewEffects().inCloud).toMatchObject([
      {
        label: 'Mine',
        colors: ['#ff8000'],
        rgb_cwww: true, // for colour lamps
        commands: lampStep({ ...orange, fade: 0, wait: 2000 }),
      },
    ]);
  });

  it('gets another name if the app already has an effect with the same one', async () => {
    await userEvent.fill(home.nameField, 'Party ');
    await home.save();
    expect(home.getNewEffects().inCloud).toMatchObject([{ label: 'Party copy' }]);
  });

  it('gets another id if another phone creates an effect in the meantime', async () => {
    await userEvent.fill(home.nameField, 'Mine');
    const fromOtherPhone = {
      id: FIRST_FREE_ID,
      label: 'From afar',
      colors: ['#ffffff'],
      commands: '',
      rgb: true,
    };
    home.otherPhoneSaves(fromOtherPhone);
    await home.save();

    const { inCloud, onPhone } = home.getNewEffects();
    const mine = expect.objectContaining({ id: FIRST_FREE_ID + 1, label: 'Mine' });
    expect(inCloud).toEqual([fromOtherPhone, mine]);
    expect(onPhone).toMatchObject(inCloud);
  });
});

// The app's scenes can be imported into a new effect. "Fireplace" has two steps and a sound.
describe('when the user imports "Fireplace",', () => {
  beforeEach(() => home.openNewEffect('LED shields'));

  it('its steps and its sound replace those of the effect', async () => {
    await importFireplace();
    await expect.poll(home.listSteps).toHaveLength(2);
    await expect.element(page.getByText('Fire Crackling')).toBeVisible();
  });

  it('"undo" restores the old step', async () => {
    const oldSteps = home.listSteps();
    await importFireplace();
    await expect.poll(home.listSteps).toHaveLength(2);

    await button('undo').click();
    await expect.poll(home.listSteps).toEqual(oldSteps);
  });

  async function importFireplace() {
    const idOfFireplace = 108;
    await button('Import effect').click();
    chooseScene(idOfFireplace);
  }
});
