import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, scenes } from '#/devices/effects/effectsSlice';
import { FIRST_FREE_ID, pretendEffectsCloud } from '../testing/pretendEffectsCloud';
import { button, EmptyScreen, openScreen, showScreens } from '../testing/showScreens';
import { EditEffectScreen } from './EditEffectScreen';

const api = vi.hoisted(() => ({ getEffects: vi.fn(), addUpdateEffects: vi.fn(), deleteEffects: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const screens = { [Route.TAB]: EmptyScreen, [ModalRoute.EDIT_EFFECT]: EditEffectScreen };

const romantic = scenes.find(({ label }) => label === 'Romantic')!;
const fireplace = scenes.find(({ label }) => label === 'Fireplace')!;

let home: ReturnType<typeof openTestControls>;
let cloud: ReturnType<typeof pretendEffectsCloud>;

const name = page.getByRole('textbox', { name: 'Name', exact: true });
const save = button('Save');

beforeEach(async () => {
  cloud = pretendEffectsCloud(api);
  home = openTestControls();
  await showScreens(home, screens);
});

describe('an effect that is edited', () => {
  it('plays on its lamp as soon as it is saved', async () => {
    addLamp('lamp', {});
    open(romantic, 'lamp');
    await expect.element(name).toHaveValue('Romantic');

    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(takeMessages()).toMatchObject([
      {
        lamp: 'lamp',
        action: 'routine_run',
        scene: String(romantic.id),
        commands: `${romantic.commands}l 0;`,
      },
    ]);
  });

  it('loses its sound if the user removes it', async () => {
    const winter = natureSounds.find(({ title }) => title.en === 'Winter')!;
    const withSound = { ...romantic, sound: winter };
    cloud.store([withSound]);
    home.store.dispatch(effectActions.updateEffect(withSound));
    open(romantic);

    await button('Remove Winter').click();
    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(cloud.find(romantic.id)).not.toHaveProperty('sound');
    expect(storedEffect(romantic.id)).toEqual({ ...romantic, colors: expect.anything(), sound: undefined });
  });

  it('keeps the steps that another phone has just changed if it is only renamed', async () => {
    open(romantic);
    await expect.element(name).toHaveValue('Romantic');
    const blueSteps = { colors: ['#0000FF'], commands: '5ch 0 0 65535 0 0 65535 0;p 1000;' };
    cloud.store([{ ...romantic, ...blueSteps }]);

    await userEvent.fill(name, 'Blue hour');
    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(cloud.find(romantic.id)).toMatchObject({ label: 'Blue hour', ...blueSteps });
  });
});

describe('while several lamps play an effect', () => {
  const playing = { status: 'on', mode: 'cmd', active_scene: String(romantic.id) };

  beforeEach(() => {
    addLamp('lamp', playing);
    addLamp('other lamp', { ...playing, active_scene: romantic.id });
    addLamp('lamp with a colour', { ...playing, mode: 'rgb' });
    addLamp('lamp that is off', { ...playing, status: 'off' });
    addLamp('lamp with another scene', { ...playing, active_scene: String(fireplace.id) });
    open(romantic, 'lamp');
  });

  it('a new name is only sent to the lamp whose effects are open', async () => {
    await userEvent.fill(name, 'Date');
    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(takeMessages()).toMatchObject([{ lamp: 'lamp', scene: String(romantic.id) }]);
  });

  it('changed steps are sent to all of them', async () => {
    await button('Add color').click();
    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(takeMessages()).toMatchObject([
      { lamp: 'lamp', scene: String(romantic.id) },
      { lamp: 'other lamp', scene: String(romantic.id) },
    ]);
  });

  it('changed steps are only sent once the cloud has confirmed them', async () => {
    await button('Add color').click();
    const refuse = async () => undefined;
    const saveAndLoseResponse = async (effects: Effect[]) => {
      cloud.store(effects);
      throw new Error('Network Error');
    };
    api.addUpdateEffects.mockImplementationOnce(refuse).mockImplementationOnce(saveAndLoseResponse);

    await save.click();
    await expect.element(save).toBeEnabled();
    await save.click();
    await button('OK').click();
    expect(takeMessages()).toEqual([]);

    await save.click();
    await expect.poll(openScreen).toBe(Route.TAB);
    expect(takeMessages()).toMatchObject([{ lamp: 'lamp' }, { lamp: 'other lamp' }]);
  });

  it('removing the effect clears their active scene', async () => {
    api.deleteEffects.mockResolvedValueOnce('');

    await button('Remove effect').click();
    await button('Yes').click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(takeMessages()).toMatchObject([
      { lamp: 'lamp', active_scene: '0' },
      { lamp: 'other lamp', active_scene: '0' },
    ]);
  });
});

it('copies an effect with its sound and the changes in the editor, and leaves the original alone', async () => {
  open(fireplace);
  await userEvent.fill(name, 'Hearth');

  await button('Duplicate effect').click();

  await expect.poll(openScreen).toBe(Route.TAB);
  expect(cloud.effects).toEqual([
    ...scenes,
    expect.objectContaining({
      id: FIRST_FREE_ID,
      label: 'Hearth copy',
      sound: expect.objectContaining({ id: fireplace.sound!.id }),
    }),
  ]);
});

it('can’t save or copy an effect without steps until "undo" restores them', async () => {
  open(romantic);
  const copy = button('Duplicate effect');
  await expect.element(copy).toBeEnabled();
  const stepCount = countSteps();

  for (const remove of page.getByRole('button', { name: 'Remove', exact: true }).elements())
    (remove as HTMLElement).click();
  await expect.poll(countSteps).toBe(0);
  await expect.element(copy).toBeDisabled();
  await expect.element(save).toBeDisabled();

  for (let step = 0; step < stepCount; step++) await button('undo').click();
  await expect.element(copy).toBeEnabled();
  expect(countSteps()).toBe(stepCount);
});

function addLamp(id: string, state: DeviceState) {
  const firmwareThatPlaysAtOnce = 'V1.1.1.310';
  home.addDevice(id, state, { firmwareVersion: firmwareThatPlaysAtOnce });
}

/** Opens an effect, as one of a lamp's effects if the lamp is given. */
function open({ id }: Effect, localDeviceId?: string) {
  navigate(ModalRoute.EDIT_EFFECT, { effectId: id, localDeviceId });
}

/** Returns what lamps have received since the last call. */
function takeMessages() {
  return home.takeSent().map(([lamp, message]) => ({ lamp, ...message }));
}

function storedEffect(id: number) {
  return home.store.getState().effects.list.find((effect) => effect.id === id);
}

function countSteps() {
  return document.querySelectorAll('[aria-expanded]').length;
}
