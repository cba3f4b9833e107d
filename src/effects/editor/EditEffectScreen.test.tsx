import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep, REPEAT } from '#/devices/testing/scripts';
import { effectsCloud, FIRST_FREE_ID } from '../testing/effectsCloud';
import { button, EmptyScreen, openScreen, showScreens } from '../testing/showScreens';
import { EditEffectScreen } from './EditEffectScreen';

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

const screens = { [Route.TAB]: EmptyScreen, [ModalRoute.EDIT_EFFECT]: EditEffectScreen };

/** A built-in scene without a sound. */
const romantic = scenes.find(({ label }) => label === 'Romantic')!;
/** A built-in scene with a sound. */
const fireplace = scenes.find(({ label }) => label === 'Fireplace')!;

let home: ReturnType<typeof openTestControls>;

const name = page.getByRole('textbox', { name: 'Name', exact: true });
const save = button('Save');
const untilClosed = () => expect.poll(openScreen).toBe(Route.TAB);

beforeEach(async () => {
  effectsCloud.reset();
  home = openTestControls();
  await showScreens(home, screens);
});

describe('an effect that the user edits', () => {
  it('plays at once on the lamp from whose screen it was opened', async () => {
    addLamp('lamp', {});
    openEffectOfLamp(romantic, 'lamp');
    await expect.element(name).toHaveValue('Romantic');

    await save.click();
    await untilClosed();

    expect(takeMessages()).toMatchObject([
      {
        lamp: 'lamp',
        action: 'routine_run',
        scene: String(romantic.id),
        commands: romantic.commands + REPEAT,
      },
    ]);
  });

  it('loses its sound if the user removes the sound', async () => {
    const winter = natureSounds.find(({ title }) => title.en === 'Winter')!;
    const romanticWithWinter = { ...romantic, sound: winter };
    effectsCloud.store([romanticWithWinter]);
    home.store.dispatch(effectActions.updateEffect(romanticWithWinter));
    open(romantic);

    await button('Remove Winter').click();
    await save.click();
    await untilClosed();

    expect(effectsCloud.find(romantic.id)).not.toHaveProperty('sound');
    const calculatedAgain = expect.anything();
    expect(storedEffect(romantic.id)).toEqual({ ...romantic, colors: calculatedAgain, sound: undefined });
  });

  it('keeps the steps that another phone has just changed if it is only renamed', async () => {
    open(romantic);
    await expect.element(name).toHaveValue('Romantic');
    const blueStep = { colors: ['#0000FF'], commands: lampStep({ blue: FULL, fade: 0, wait: 1000 }) };
    effectsCloud.store([{ ...romantic, ...blueStep }]);

    await userEvent.fill(name, 'Blue hour');
    await save.click();
    await untilClosed();

    expect(effectsCloud.find(romantic.id)).toMatchObject({ label: 'Blue hour', ...blueStep });
  });
});

describe('an effect that two lamps play, opened from the first lamp’s screen,', () => {
  const playing = { status: 'on', mode: 'cmd', active_scene: String(romantic.id) };

  beforeEach(() => {
    addLamp('first lamp', playing);
    addLamp('second lamp', { ...playing, active_scene: romantic.id }); // some lamps report a number
    addLamp('lamp that shows a colour', { ...playing, mode: 'rgb' });
    addLamp('lamp that is off', { ...playing, status: 'off' });
    addLamp('lamp with another scene', { ...playing, active_scene: String(fireplace.id) });
    openEffectOfLamp(romantic, 'first lamp');
  });

  it('is only sent to the first lamp if it was just renamed', async () => {
    await userEvent.fill(name, 'Date');
    await save.click();
    await untilClosed();
    expect(takeMessages()).toMatchObject([{ lamp: 'first lamp', scene: String(romantic.id) }]);
  });

  it('is sent to both lamps if its steps were changed', async () => {
    await button('Add color').click();
    await save.click();
    await untilClosed();
    expectSentToBothLamps();
  });

  it('isn’t sent if the cloud refuses the new steps', async () => {
    await button('Add color').click();
    effectsCloud.refuseNextSave();
    await save.click();
    await expect.element(save).toBeEnabled();
    expect(takeMessages()).toEqual([]);
  });

  it('is only sent after a second attempt if the cloud’s first response is lost', async () => {
    await button('Add color').click();
    effectsCloud.loseNextResponse();
    await save.click();
    await button('OK').click();
    expect(takeMessages()).toEqual([]);

    await save.click();
    await untilClosed();
    expectSentToBothLamps();
  });

  it('no longer counts as active on both lamps after it was removed', async () => {
    await button('Remove effect').click();
    await button('Yes').click();
    await untilClosed();

    const none = '0';
    expect(takeMessages()).toMatchObject([
      { lamp: 'first lamp', active_scene: none },
      { lamp: 'second lamp', active_scene: none },
    ]);
  });

  function expectSentToBothLamps() {
    expect(takeMessages()).toMatchObject([
      { lamp: 'first lamp', scene: String(romantic.id) },
      { lamp: 'second lamp', scene: String(romantic.id) },
    ]);
  }
});

it('a copy has the effect’s sound and the changes in the editor, which the original lacks', async () => {
  open(fireplace);
  await userEvent.fill(name, 'Hearth');
  await button('Duplicate effect').click();
  await untilClosed();

  const originals = scenes;
  expect(effectsCloud.effects).toEqual([
    ...originals,
    expect.objectContaining({
      id: FIRST_FREE_ID,
      label: 'Hearth copy',
      sound: expect.objectContaining({ id: fireplace.sound!.id }),
    }),
  ]);
});

describe('an effect whose steps the user has removed', () => {
  const copy = button('Duplicate effect');
  let stepCount: number;

  beforeEach(async () => {
    open(romantic);
    await expect.element(copy).toBeEnabled();
    stepCount = countSteps();
    for (const remove of page.getByRole('button', { name: 'Remove', exact: true }).elements())
      (remove as HTMLElement).click();
    await expect.poll(countSteps).toBe(0);
  });

  it('can’t be saved or copied', async () => {
    await expect.element(save).toBeDisabled();
    await expect.element(copy).toBeDisabled();
  });

  it('can be copied again after "undo" has restored the steps', async () => {
    for (let step = 0; step < stepCount; step++) await button('undo').click();
    await expect.element(copy).toBeEnabled();
    expect(countSteps()).toBe(stepCount);
  });
});

function addLamp(id: string, state: DeviceState) {
  const firmwareThatNeedsOneCommand = 'V1.1.1.310';
  home.addDevice(id, state, { firmwareVersion: firmwareThatNeedsOneCommand });
}

function open({ id }: Effect) {
  navigate(ModalRoute.EDIT_EFFECT, { effectId: id });
}

function openEffectOfLamp({ id }: Effect, localDeviceId: string) {
  navigate(ModalRoute.EDIT_EFFECT, { effectId: id, localDeviceId });
}

/** Returns what lamps have received since the last call. */
function takeMessages() {
  return home.takeSent().map(([lamp, message]) => ({ lamp, ...message }));
}

/** Returns an effect as the phone has stored it. */
function storedEffect(id: number) {
  return home.store.getState().effects.list.find((effect) => effect.id === id);
}

function countSteps() {
  return document.querySelectorAll('[aria-expanded]').length;
}
