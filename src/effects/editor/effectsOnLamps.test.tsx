import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { getOpenScreen } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { effectsCloud } from '../testing/effectsCloud';
import {
  BLUE_SCRIPT,
  failToSave,
  nameField,
  RED_SCRIPT,
  removeFirstStep,
  save,
  showEffectScreens,
  siren,
} from './testing/effectEditor';

// What lamps do when the user changes an effect in the editor.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** The id of "Siren", as most lamps send and receive it. */
const SIREN = String(siren.id);
/** The message that plays "Siren" with these steps, again and again. */
const playSiren = (steps: string) => ({
  type: 'routine',
  action: 'routine_run',
  id: '0',
  scene: SIREN,
  commands: `${steps}l 0;`,
});

let home: Awaited<ReturnType<typeof showEffectScreens>>;

beforeEach(async () => {
  home = await showEffectScreens();
});

// After a change, the lamp on whose screen the user has opened the effect plays it at once.
it('a lamp plays the effect that the user saves on its screen, even if it played nothing before', async () => {
  addLamp('lamp', {});
  await openSirenOn('lamp');
  await save();
  expect(home.takeSent()).toEqual([{ to: 'lamp', ...playSiren(RED_SCRIPT + BLUE_SCRIPT) }]);
});

describe('if two lamps play an effect, and the user opens it on the screen of the first lamp,', () => {
  beforeEach(async () => {
    addLamp('first lamp', { status: 'on', mode: 'cmd', active_scene: SIREN });
    addLamp('second lamp', { status: 'on', mode: 'cmd', active_scene: siren.id }); // some lamps report a number
    addLamp('lamp that shows a colour', { status: 'on', mode: 'rgb', active_scene: SIREN });
    addLamp('lamp that is off', { status: 'off', mode: 'cmd', active_scene: SIREN });
    addLamp('lamp with another effect', { status: 'on', mode: 'cmd', active_scene: '108' });
    await openSirenOn('first lamp');
  });

  it('only the first lamp plays the effect again after a new name', async () => {
    await userEvent.fill(nameField, 'Alarm');
    await save();
    expect(home.takeSent()).toEqual([{ to: 'first lamp', ...playSiren(RED_SCRIPT + BLUE_SCRIPT) }]);
  });

  it('new steps are sent to both lamps', async () => {
    await removeFirstStep();
    await save();
    expect(effectsCloud.effects).toMatchObject([{ commands: BLUE_SCRIPT }]);
    expect(home.takeSent()).toEqual([
      { to: 'first lamp', ...playSiren(BLUE_SCRIPT) },
      { to: 'second lamp', ...playSiren(BLUE_SCRIPT) },
    ]);
  });

  it.each([
    ['the cloud refuses them at first', effectsCloud.refuseNextSave],
    ['the cloud’s first response is lost', effectsCloud.loseNextResponse],
  ])('new steps are only sent after a second attempt if %s', async (_, prepareFailure) => {
    await removeFirstStep();
    prepareFailure();
    await failToSave();
    expect(home.takeSent()).toEqual([]);

    await save();
    expect(home.takeSent()).toEqual([
      { to: 'first lamp', ...playSiren(BLUE_SCRIPT) },
      { to: 'second lamp', ...playSiren(BLUE_SCRIPT) },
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

/** Opens the effect on the screen of a lamp. */
async function openSirenOn(lamp: string) {
  navigate(ModalRoute.EDIT_EFFECT, { effectId: siren.id, localDeviceId: lamp });
  await expect.element(nameField).toHaveValue('Siren');
}
