import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, openScreen, showScreens } from '#/control/testing/showScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep, repeatFromCommand } from '#/devices/testing/scripts';
import { effectsCloud, FIRST_FREE_ID } from '../testing/effectsCloud';
import { EditEffectScreen } from './EditEffectScreen';

// An effect is a list of steps, each with a colour and a duration. It can also have a sound.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** An effect that comes with the app, and has no sound. */
const romantic = scenes.find(({ label }) => label === 'Romantic')!;
/** An effect that comes with the app, and has a sound. */
const fireplace = scenes.find(({ label }) => label === 'Fireplace')!;

const nameField = page.getByRole('textbox', { name: 'Name', exact: true });
const saveButton = button('Save');

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  effectsCloud.reset();
  home = openTestControls();
  await showScreens(home, { [Route.TAB]: EmptyScreen, [ModalRoute.EDIT_EFFECT]: EditEffectScreen });
});

it('an effect loses only its sound if the user removes the sound', async () => {
  const winter = natureSounds.find(({ title }) => title.en === 'Winter')!;
  const romanticWinter = { ...romantic, sound: winter };
  effectsCloud.store([romanticWinter]);
  home.store.dispatch(effectActions.updateEffect(romanticWinter));
  await open(romantic);

  await button('Remove Winter').click();
  await save();

  expect(effectsCloud.find(romantic.id)).not.toHaveProperty('sound');
  expect(home.store.getState().effects.list).toEqual(scenes);
});

it('a new name doesn’t undo new steps from another phone', async () => {
  await open(romantic);
  await userEvent.fill(nameField, 'Blue hour');

  const blueStep = { colors: ['#0000FF'], commands: lampStep({ blue: FULL, fade: 0, wait: 1000 }) };
  effectsCloud.store([{ ...romantic, ...blueStep }]);
  await save();

  expect(effectsCloud.find(romantic.id)).toMatchObject({ label: 'Blue hour', ...blueStep });
});

it('a copy gets the new name in the editor, but the original keeps its old one', async () => {
  await open(fireplace);
  await userEvent.fill(nameField, 'Hearth');
  await button('Duplicate effect').click();
  await expect.poll(openScreen).toBe(Route.TAB);

  const copy = { id: FIRST_FREE_ID, label: 'Hearth copy', sound: fireplace.sound };
  expect(effectsCloud.effects).toEqual([...scenes, expect.objectContaining(copy)]);
});

describe('an effect whose steps the user has removed', () => {
  const copyButton = button('Duplicate effect');
  let steps: string[];

  beforeEach(async () => {
    await open(romantic);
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

// After a change, the lamp on whose screen the user has opened the effect plays it at once.
it('a lamp plays the effect that the user saves on its screen, even if it played nothing before', async () => {
  addLamp('lamp', {});
  await open(romantic, 'lamp');
  await save();
  expect(home.takeSent()).toEqual([playRomantic('lamp')]);
});

describe('if two lamps play an effect, and the user opens it on the screen of the first lamp,', () => {
  const playing = { status: 'on', mode: 'cmd', active_scene: String(romantic.id) };

  beforeEach(async () => {
    addLamp('first lamp', playing);
    addLamp('second lamp', { ...playing, active_scene: romantic.id }); // some lamps report a number
    addLamp('lamp that shows a colour', { ...playing, mode: 'rgb' });
    addLamp('lamp that is off', { ...playing, status: 'off' });
    addLamp('lamp with another effect', { ...playing, active_scene: String(fireplace.id) });
    await open(romantic, 'first lamp');
  });

  it('a new name is only sent to the first lamp', async () => {
    await userEvent.fill(nameField, 'Date');
    await save();
    expect(home.takeSent()).toEqual([playRomantic('first lamp')]);
  });

  it('new steps are sent to both lamps', async () => {
    await addStep();
    await save();
    expect(effectsCloud.find(romantic.id)?.commands).not.toBe(romantic.commands);
    expect(home.takeSent()).toEqual([playRomantic('first lamp'), playRomantic('second lamp')]);
  });

  it('new steps aren’t sent if the cloud refuses them', async () => {
    await addStep();
    effectsCloud.refuseNextSave();
    await saveButton.click();
    await expect.poll(() => effectsCloud.api.addUpdateEffects.mock.calls.length).toBe(1);
    await expect.element(saveButton).toBeEnabled();
    // The app's API has already shown a message, so the editor mustn't show another one.
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
    expect(home.takeSent()).toEqual([]);
  });

  it('new steps are only sent after a second attempt if the cloud’s first response is lost', async () => {
    await addStep();
    effectsCloud.loseNextResponse();
    await saveButton.click();
    await button('OK').click();
    await expect.element(saveButton).toBeEnabled();
    expect(home.takeSent()).toEqual([]);

    await save();
    expect(home.takeSent()).toEqual([playRomantic('first lamp'), playRomantic('second lamp')]);
  });

  it('both lamps no longer show the effect as active when the user removes it', async () => {
    await button('Remove effect').click();
    await button('Yes').click();
    await expect.poll(openScreen).toBe(Route.TAB);
    expect(home.takeSent()).toEqual([
      { to: 'first lamp', active_scene: '0' },
      { to: 'second lamp', active_scene: '0' },
    ]);
  });

  async function addStep() {
    const { length } = listSteps();
    await button('Add color').click();
    await expect.poll(listSteps).toHaveLength(length + 1);
  }
});

/** Adds a lamp that plays an effect after a single command. */
function addLamp(id: string, state: DeviceState) {
  home.addDevice(id, state, { firmwareVersion: 'V1.1.1.310' });
}

/** The message with which a lamp plays the saved version of "Romantic". */
function playRomantic(to: string) {
  const commands = effectsCloud.find(romantic.id)!.commands + repeatFromCommand(0);
  return { to, type: 'routine', action: 'routine_run', id: '0', scene: String(romantic.id), commands };
}

/** `lamp` is the lamp on whose screen the user has selected the effect. */
async function open({ id, label }: Effect, lamp?: string) {
  navigate(ModalRoute.EDIT_EFFECT, { effectId: id, localDeviceId: lamp });
  await expect.element(nameField).toHaveValue(label);
}

/** Returns the texts of all steps. */
function listSteps() {
  return [...document.querySelectorAll('[aria-expanded]')].map((step) => step.textContent);
}

async function save() {
  await saveButton.click();
  await expect.poll(openScreen).toBe(Route.TAB);
}
