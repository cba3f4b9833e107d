import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScene } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep } from '#/devices/testing/scripts';
import { useDialogs } from '#/platform/dialogs';
import { effectsCloud, FIRST_FREE_ID } from '../testing/effectsCloud';
import { AddNewEffectScreen } from './AddNewEffectScreen';
import { EditEffectScreen } from './EditEffectScreen';
import type { EffectFamilies } from './effectSteps';

// An effect is a list of steps, each with a colour and a duration. It can also have a sound.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** An effect that comes with the app, and has no sound. */
const romantic = scenes.find(({ label }) => label === 'Romantic')!;
/** An effect that comes with the app. It has two steps and a sound. */
const fireplace = scenes.find(({ label }) => label === 'Fireplace')!;

const nameField = page.getByRole('textbox', { name: 'Name', exact: true });
const saveButton = button('Save');

let home: ReturnType<typeof openTestControls>;
const getEffectsOnPhone = () => home.store.getState().effects.list;

beforeEach(async () => {
  effectsCloud.reset();
  useDialogs.setState({ dialogs: [] }); // a failed test can leave one open
  home = openTestControls();
  await showScreens(home, {
    [Route.TAB]: EmptyScreen,
    [ModalRoute.ADD_EFFECT]: AddNewEffectScreen,
    [ModalRoute.EDIT_EFFECT]: EditEffectScreen,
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

  // Users can type a colour as a hex colour, or as its red, green and blue from 0 to 255.
  it.each([
    ['a short hex colour works', { field: 'HEX', typed: '08F', color: 'R0G136B255' }],
    ['"#" and spaces are ignored', { field: 'HEX', typed: '#ff8000 ', color: 'R255G128B0' }],
    ['commas are ignored', { field: 'red', typed: '12,', color: 'R12G136B0' }],
    ['an empty field means 0', { field: 'green', typed: '', color: 'R255G0B0' }],
    ['300 means 255', { field: 'blue', typed: '300', color: 'R255G136B255' }],
  ])('has fields for its colour, in which %s', async (_, { field, typed, color }) => {
    const whitesAndDuration = 'CW0%WW0%5 s'; // stay the same
    await openStep();
    await userEvent.fill(page.getByRole('textbox', { name: 'HEX' }), 'FF8800');
    await expect.poll(listSteps).toEqual([`R255G136B0${whitesAndDuration}`]);

    await userEvent.fill(page.getByRole('textbox', { name: field, exact: true }), typed);

    await expect.poll(listSteps).toEqual([color + whitesAndDuration]);
  });
});

// The app's scenes can be imported into a new effect.
describe('when the user imports "Fireplace",', () => {
  let oldSteps: string[];

  beforeEach(async () => {
    await openNewEffect({ rgb: true });
    oldSteps = listSteps();
    await button('Import effect').click();
    chooseScene(fireplace.id);
    await expect.poll(listSteps).toHaveLength(2);
  });

  it('its sound is imported with its steps', async () => {
    await expect.element(page.getByText('Fire Crackling')).toBeVisible();
  });

  it('"undo" restores the old step', async () => {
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
    await addStep();
    steps = listSteps();
  });

  it.each([
    ['the cloud refuses it', { tryToSave: saveAndGetRefused }],
    ['the cloud can’t be reached', { tryToSave: saveWithoutConnection }],
  ])('stays in the editor if %s, and can be saved later', async (_, { tryToSave }) => {
    await tryToSave();
    expect(listSteps()).toEqual(steps);
    expect(effectsCloud.effects).toEqual(scenes);
    expect(getEffectsOnPhone()).toEqual(scenes);

    await save();
    expect(effectsCloud.effects).toEqual([...scenes, mine]);
    expect(getEffectsOnPhone()).toEqual([...scenes, mine]);
  });

  it('isn’t saved twice if only the response of the cloud was lost', async () => {
    effectsCloud.loseNextResponse();
    await saveAndSeeError();
    expect(listSteps()).toEqual(steps);
    expect(effectsCloud.effects).toEqual([...scenes, mine]);
    expect(getEffectsOnPhone()).toEqual(scenes);

    await save();
    expect(effectsCloud.effects).toEqual([...scenes, mine]);
    expect(getEffectsOnPhone()).toEqual([...scenes, mine]);
  });
});

it('an effect loses only its sound if the user removes the sound', async () => {
  const winter = natureSounds.find(({ title }) => title.en === 'Winter')!;
  const romanticWinter = { ...romantic, sound: winter };
  effectsCloud.store([romanticWinter]);
  home.store.dispatch(effectActions.updateEffect(romanticWinter));
  await openEffect(romantic);

  await button('Remove Winter').click();
  await save();

  expect(effectsCloud.find(romantic.id)).not.toHaveProperty('sound');
  expect(getEffectsOnPhone()).toEqual(scenes);
});

it('a new name doesn’t undo new steps from another phone', async () => {
  await openEffect(romantic);
  await userEvent.fill(nameField, 'Blue hour');

  const blueStep = { colors: ['#0000FF'], commands: lampStep({ blue: FULL, fade: 0, wait: 1000 }) };
  effectsCloud.store([{ ...romantic, ...blueStep }]);
  await save();

  expect(effectsCloud.find(romantic.id)).toMatchObject({ label: 'Blue hour', ...blueStep });
});

it('a copy gets the new name in the editor, but the original keeps its old one', async () => {
  await openEffect(fireplace);
  await userEvent.fill(nameField, 'Hearth');
  await button('Duplicate effect').click();
  await expect.poll(getOpenScreen).toBe(Route.TAB);

  const copy = { id: FIRST_FREE_ID, label: 'Hearth copy', sound: fireplace.sound };
  expect(effectsCloud.effects).toEqual([...scenes, expect.objectContaining(copy)]);
});

describe('an effect whose steps the user has removed', () => {
  const copyButton = button('Duplicate effect');
  let steps: string[];

  beforeEach(async () => {
    await openEffect(romantic);
    await expect.element(saveButton).toBeEnabled();
    await expect.element(copyButton).toBeEnabled();
    steps = listSteps();

    // The buttons are covered until the user swipes the steps aside.
    const removeButtons = page.getByRole('button', { name: 'Remove', exact: true }).elements();
    for (const remove of removeButtons) (remove as HTMLElement).click();
    await expect.poll(listSteps).toEqual([]);
  });

  it('can’t be saved or copied', async () => {
    await expect.element(saveButton).toBeDisabled();
    await expect.element(copyButton).toBeDisabled();
  });

  it('can be copied again after "undo" has restored the steps', async () => {
    for (const _ of steps) await button('undo').click();

    await expect.element(copyButton).toBeEnabled();
    expect(listSteps()).toEqual(steps);
  });
});

async function openNewEffect(families: EffectFamilies) {
  navigate(ModalRoute.ADD_EFFECT, families);
  await expect.poll(listSteps).toHaveLength(1);
}

async function openEffect({ id, label }: Effect) {
  navigate(ModalRoute.EDIT_EFFECT, { effectId: id });
  await expect.element(nameField).toHaveValue(label);
}

/** Returns the texts of all steps. */
function listSteps() {
  return [...document.querySelectorAll('[aria-expanded]')].map((step) => step.textContent);
}

/** Opens the only step. Its text names the cold white, "CW". */
async function openStep() {
  await button(/CW/).click();
}

async function addStep() {
  const { length } = listSteps();
  await button('Add color').click();
  await expect.poll(listSteps).toHaveLength(length + 1);
}

async function save() {
  await saveButton.click();
  await expect.poll(getOpenScreen).toBe(Route.TAB);
}

async function saveAndGetRefused() {
  effectsCloud.refuseNextSave();
  await saveButton.click();
  await expect.poll(() => effectsCloud.api.addUpdateEffects.mock.calls.length).toBe(1);
  await expect.element(saveButton).toBeEnabled();
  // The app's API has already shown a message, so the editor mustn't show another one.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
}

/** The editor first reads the other effects from the cloud, which fails. */
async function saveWithoutConnection() {
  effectsCloud.failNextRead();
  await saveAndSeeError();
}

/** Tries to save, and closes the error message. */
async function saveAndSeeError() {
  await saveButton.click();
  await button('OK').click();
  await expect.element(saveButton).toBeEnabled();
}
