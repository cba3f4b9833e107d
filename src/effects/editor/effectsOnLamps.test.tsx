import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep, repeatFromCommand } from '#/devices/testing/scripts';
import { useDialogs } from '#/platform/dialogs';
import { effectsCloud } from '../testing/effectsCloud';
import { EditEffectScreen } from './EditEffectScreen';

// What lamps do when the user changes an effect in the editor.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** Two effects that come with the app. */
const romantic = scenes.find(({ label }) => label === 'Romantic')!;
const fireplace = scenes.find(({ label }) => label === 'Fireplace')!;

/** The step that the tests add. New steps take five seconds. */
const RED_STEP = lampStep({ red: FULL, fade: 0, wait: 5000 });

const nameField = page.getByRole('textbox', { name: 'Name', exact: true });
const saveButton = button('Save');

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  effectsCloud.reset();
  useDialogs.setState({ dialogs: [] }); // a failed test can leave one open
  home = openTestControls();
  await showScreens(home, { [Route.TAB]: EmptyScreen, [ModalRoute.EDIT_EFFECT]: EditEffectScreen });
});

// After a change, the lamp on whose screen the user has opened the effect plays it at once.
it('a lamp plays the effect that the user saves on its screen, even if it played nothing before', async () => {
  addLamp('lamp', {});
  await openRomantic('lamp');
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
    await openRomantic('first lamp');
  });

  it('a new name is only sent to the first lamp', async () => {
    await userEvent.fill(nameField, 'Date');
    await save();
    expect(home.takeSent()).toEqual([playRomantic('first lamp')]);
  });

  it('new steps are sent to both lamps', async () => {
    await addRedStep();
    await save();
    expect(effectsCloud.find(romantic.id)?.commands).toBe(romantic.commands + RED_STEP);
    expect(home.takeSent()).toEqual([
      playRomantic('first lamp', { newStep: RED_STEP }),
      playRomantic('second lamp', { newStep: RED_STEP }),
    ]);
  });

  it('new steps aren’t sent if the cloud refuses them', async () => {
    await addRedStep();
    await saveAndGetRefused();
    expect(home.takeSent()).toEqual([]);
  });

  it('new steps are only sent after a second attempt if the cloud’s first response is lost', async () => {
    await addRedStep();
    effectsCloud.loseNextResponse();
    await saveAndSeeError();
    expect(home.takeSent()).toEqual([]);

    await save();
    expect(home.takeSent()).toEqual([
      playRomantic('first lamp', { newStep: RED_STEP }),
      playRomantic('second lamp', { newStep: RED_STEP }),
    ]);
  });

  it('both lamps no longer show the effect as active when the user removes it', async () => {
    await button('Remove effect').click();
    await button('Yes').click();
    await expect.poll(getOpenScreen).toBe(Route.TAB);
    expect(home.takeSent()).toEqual([
      { to: 'first lamp', active_scene: '0' },
      { to: 'second lamp', active_scene: '0' },
    ]);
  });
});

/** Adds a lamp that plays an effect after a single command. */
function addLamp(id: string, state: DeviceState) {
  home.addDevice(id, state, { firmwareVersion: 'V1.1.1.310' });
}

/** The message with which a lamp plays "Romantic", to which the user may have added a step. */
function playRomantic(to: string, { newStep = '' } = {}) {
  const commands = romantic.commands + newStep + repeatFromCommand(0);
  return { to, type: 'routine', action: 'routine_run', id: '0', scene: String(romantic.id), commands };
}

/** Opens the effect on the screen of a lamp. */
async function openRomantic(lamp: string) {
  navigate(ModalRoute.EDIT_EFFECT, { effectId: romantic.id, localDeviceId: lamp });
  await expect.element(nameField).toHaveValue('Romantic');
}

/** Adds a step, which has a random colour at first, and makes it red. */
async function addRedStep() {
  const steps = page.getByRole('button', { name: /CW/ }); // The text of each step names the cold white, "CW".
  const { length } = steps.elements();
  await button('Add color').click();
  await expect.poll(() => steps.elements()).toHaveLength(length + 1);
  await steps.last().click();
  await userEvent.fill(page.getByRole('textbox', { name: 'HEX' }), 'FF0000');
  await expect.element(steps.last()).toHaveTextContent('R255G0B0');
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
}

/** Tries to save, and closes the error message. */
async function saveAndSeeError() {
  await saveButton.click();
  await button('OK').click();
  await expect.element(saveButton).toBeEnabled();
}
