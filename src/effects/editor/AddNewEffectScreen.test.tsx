import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScene } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, openScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep } from '#/devices/testing/scripts';
import { effectsCloud, FIRST_FREE_ID } from '../testing/effectsCloud';
import { AddNewEffectScreen } from './AddNewEffectScreen';
import type { EffectFamilies } from './effectSteps';

// An effect is a list of steps, each with a colour and a duration. A new effect has one step.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

const nameField = page.getByRole('textbox', { name: 'Name', exact: true });
const saveButton = button('Save');

let home: ReturnType<typeof openTestControls>;
const getEffectsOnPhone = () => home.store.getState().effects.list;

beforeEach(async () => {
  effectsCloud.reset();
  home = openTestControls();
  await showScreens(home, {
    [Route.TAB]: EmptyScreen,
    [ModalRoute.ADD_EFFECT]: AddNewEffectScreen,
    [ModalRoute.IMPORT_EFFECT]: EmptyScreen,
  });
});

describe('a new effect for colour lamps', () => {
  beforeEach(() => openNewEffect({ rgb_cwww: true }));

  it('can be saved once it has a name', async () => {
    await expect.element(saveButton).toBeDisabled();

    await userEvent.fill(nameField, '  ');
    await expect.element(saveButton).toBeDisabled();

    await userEvent.fill(nameField, 'Mine');
    await expect.element(saveButton).toBeEnabled();
  });

  it('is saved with the colour and the duration of its step', async () => {
    await userEvent.fill(nameField, 'Mine');
    await openStep();
    await userEvent.fill(page.getByRole('textbox', { name: 'HEX' }), 'FF8000');
    await button('00:00:05:00').click(); // five seconds, on a keypad whose last two digits are hundredths
    for (const key of ['backspace', 'backspace', 'backspace', '2', '00']) await button(key).click();
    await button('Set time').click();
    await save();

    const orange = { red: FULL, green: 32_896, blue: 0 }; // in hexadecimal, 32896 is 8080
    const saved = {
      label: 'Mine',
      colors: ['#ff8000'],
      rgb_cwww: true,
      commands: lampStep({ ...orange, fade: 0, wait: 2000 }),
    };
    expect(effectsCloud.effects).toEqual([...scenes, expect.objectContaining(saved)]);
  });

  it('gets another name if the app already has an effect with the same one', async () => {
    await userEvent.fill(nameField, 'Party ');
    await save();
    expect(effectsCloud.effects).toEqual([...scenes, expect.objectContaining({ label: 'Party copy' })]);
  });

  it('gets another id if another phone creates an effect in the meantime', async () => {
    await userEvent.fill(nameField, 'Mine');
    const fromOtherPhone = { id: FIRST_FREE_ID, label: 'From afar', colors: ['#ffffff'], commands: '' };
    effectsCloud.store([fromOtherPhone]);
    await save();

    const mine = expect.objectContaining({ id: FIRST_FREE_ID + 1, label: 'Mine' });
    expect(effectsCloud.effects).toEqual([...scenes, fromOtherPhone, mine]);
    expect(getEffectsOnPhone()).toMatchObject(effectsCloud.effects);
  });
});

// Users can type a colour as a hex colour, or as its red, green and blue from 0 to 255.
describe('in the fields for a colour,', () => {
  beforeEach(async () => {
    await openNewEffect({ rgb_cwww: true });
    await openStep();
    await userEvent.fill(page.getByRole('textbox', { name: 'HEX' }), 'FF8800');
    // Red, green, blue, cold white, warm white and the duration.
    await expect.poll(listSteps).toEqual(['R255G136B0CW0%WW0%5 s']);
  });

  it.each([
    ['a short hex colour works', { field: 'HEX', typed: '08F', step: 'R0G136B255CW0%WW0%5 s' }],
    ['"#" and spaces are ignored', { field: 'HEX', typed: '#ff8000 ', step: 'R255G128B0CW0%WW0%5 s' }],
    ['commas are ignored', { field: 'red', typed: '12,', step: 'R12G136B0CW0%WW0%5 s' }],
    ['an empty field means 0', { field: 'green', typed: '', step: 'R255G0B0CW0%WW0%5 s' }],
    ['300 means 255', { field: 'blue', typed: '300', step: 'R255G136B255CW0%WW0%5 s' }],
  ])('%s', async (_, { field, typed, step }) => {
    await userEvent.fill(page.getByRole('textbox', { name: field, exact: true }), typed);
    await expect.poll(listSteps).toEqual([step]);
  });
});

// The app's scenes can be imported into a new effect. "Fireplace" has two steps and a sound.
describe('when the user imports "Fireplace",', () => {
  let oldSteps: string[];

  beforeEach(async () => {
    await openNewEffect({ rgb: true });
    oldSteps = listSteps();
    await button('Import effect').click();
    const idOfFireplace = 108;
    chooseScene(idOfFireplace);
  });

  it('its steps and its sound replace those of the effect', async () => {
    await expect.poll(listSteps).toHaveLength(2);
    await expect.element(page.getByText('Fire Crackling')).toBeVisible();
  });

  it('"undo" restores the old step', async () => {
    await expect.poll(listSteps).toHaveLength(2);
    await button('undo').click();
    await expect.poll(listSteps).toEqual(oldSteps);
  });
});

describe('a new effect that can’t be saved', () => {
  const mine = expect.objectContaining({ id: FIRST_FREE_ID, label: 'Mine', cwww: true });
  let steps: string[];

  beforeEach(async () => {
    await openNewEffect({ cwww: true });
    await userEvent.fill(nameField, 'Mine');
    await button('Add color').click();
    await expect.poll(listSteps).toHaveLength(2);
    steps = listSteps();
  });

  it('stays in the editor if the cloud refuses it', async () => {
    effectsCloud.refuseNextSave();
    await saveButton.click();
    await expect.poll(() => effectsCloud.api.addUpdateEffects.mock.calls.length).toBe(1);
    await expect.element(saveButton).toBeEnabled();
    // The app's API has already shown a message, so the editor mustn't show another one.
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();

    await expectSavedByNextAttempt();
  });

  it('stays in the editor if the cloud can’t be reached', async () => {
    effectsCloud.failNextRead();
    await saveButton.click();
    await button('OK').click();
    await expect.element(saveButton).toBeEnabled();

    await expectSavedByNextAttempt();
  });

  it('isn’t saved twice if only the response of the cloud was lost', async () => {
    effectsCloud.loseNextResponse();
    await saveButton.click();
    await button('OK').click();
    await expect.element(saveButton).toBeEnabled();
    expect(listSteps()).toEqual(steps);
    expect(effectsCloud.effects).toEqual([...scenes, mine]);
    expect(getEffectsOnPhone()).toEqual(scenes);

    await save();
    expect(effectsCloud.effects).toEqual([...scenes, mine]);
    expect(getEffectsOnPhone()).toEqual([...scenes, mine]);
  });

  async function expectSavedByNextAttempt() {
    expect(listSteps()).toEqual(steps);
    expect(effectsCloud.effects).toEqual(scenes);
    expect(getEffectsOnPhone()).toEqual(scenes);

    await save();
    expect(effectsCloud.effects).toEqual([...scenes, mine]);
    expect(getEffectsOnPhone()).toEqual([...scenes, mine]);
  }
});

async function openNewEffect(families: EffectFamilies) {
  navigate(ModalRoute.ADD_EFFECT, families);
  await expect.poll(listSteps).toHaveLength(1);
}

/** Opens the only step. Its text names the cold white, "CW". */
async function openStep() {
  await button(/CW/).click();
}

/** Returns the texts of all steps. */
function listSteps() {
  return [...document.querySelectorAll('[aria-expanded]')].map((step) => step.textContent);
}

async function save() {
  await saveButton.click();
  await expect.poll(openScreen).toBe(Route.TAB);
}
