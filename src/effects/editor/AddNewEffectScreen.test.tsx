import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { scenes } from '#/devices/effects/effectsSlice';
import { FIRST_FREE_ID, pretendEffectsCloud } from '../testing/pretendEffectsCloud';
import { button, chooseOnOpenScreen, EmptyScreen, openScreen, showScreens } from '../testing/showScreens';
import { AddNewEffectScreen } from './AddNewEffectScreen';

const api = vi.hoisted(() => ({ getEffects: vi.fn(), addUpdateEffects: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const screens = {
  [Route.TAB]: EmptyScreen,
  [ModalRoute.ADD_EFFECT]: AddNewEffectScreen,
  [ModalRoute.IMPORT_EFFECT]: EmptyScreen,
};

const FIREPLACE = 108;

let home: ReturnType<typeof openTestControls>;
let cloud: ReturnType<typeof pretendEffectsCloud>;

const save = button('Save');
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

beforeEach(async () => {
  cloud = pretendEffectsCloud(api);
  home = openTestControls();
  await showScreens(home, screens);
});

describe('a new effect', () => {
  beforeEach(() => navigate(ModalRoute.ADD_EFFECT, { rgb_cwww: true }));

  it('can be saved once it has a name', async () => {
    await expect.element(save).toBeDisabled();

    await userEvent.fill(field('Name'), '  ');
    await expect.element(save).toBeDisabled();

    await userEvent.fill(field('Name'), 'Mine');
    await expect.element(save).toBeEnabled();
  });

  it('is saved with the colour and the duration of its step', async () => {
    await userEvent.fill(field('Name'), 'Mine');
    await openFirstStep();
    await userEvent.fill(field('HEX'), 'FF8000');
    await setDurationToTwoSeconds();

    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(cloud.effects.at(-1)).toMatchObject({
      label: 'Mine',
      colors: ['#ff8000'],
      rgb_cwww: true,
      commands: '5ch 65535 32896 0 0 0 65535 0;p 2000;',
    });
  });

  it('gets another name than the built-in scene with the same name', async () => {
    await userEvent.fill(field('Name'), 'Party ');
    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(cloud.effects.at(-1)?.label).toBe('Party copy');
  });

  it('doesn’t replace an effect that another phone has created in the meantime', async () => {
    await userEvent.fill(field('Name'), 'Mine');
    const fromOtherPhone: Effect = {
      id: FIRST_FREE_ID,
      label: 'From afar',
      colors: ['#ffffff'],
      commands: '',
      rgb: true,
    };
    cloud.store([fromOtherPhone]);

    await save.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(cloud.find(FIRST_FREE_ID)).toEqual(fromOtherPhone);
    expect(cloud.find(FIRST_FREE_ID + 1)?.label).toBe('Mine');
    expect(home.store.getState().effects.list).toMatchObject(cloud.effects);
  });
});

describe('the colour of a step', () => {
  it.each([
    { input: 'HEX', typed: '08F', shown: 'R0G136B255' },
    { input: 'HEX', typed: '#ff8000 ', shown: 'R255G128B0' },
    { input: 'red', typed: '12,', shown: 'R12G136B0' },
    { input: 'green', typed: '', shown: 'R255G0B0' },
    { input: 'blue', typed: '300', shown: 'R255G136B255' },
  ])('is $shown if the user changes orange by typing $typed into $input', async ({ input, typed, shown }) => {
    navigate(ModalRoute.ADD_EFFECT, { rgb_cwww: true });
    await openFirstStep();
    await userEvent.fill(field('HEX'), 'FF8800');
    await expect.poll(listSteps).toEqual([expect.stringContaining('R255G136B0')]);

    await userEvent.fill(field(input), typed);

    await expect.poll(listSteps).toEqual([expect.stringContaining(shown)]);
  });
});

describe('if an effect can’t be saved, the editor keeps it and can save it later:', () => {
  let stepsBefore: unknown;

  beforeEach(async () => {
    navigate(ModalRoute.ADD_EFFECT, { cwww: true });
    await userEvent.fill(field('Name'), 'Mine');
    await button('Add color').click();
    await expect.poll(listSteps).toHaveLength(2);
    stepsBefore = listSteps();
  });

  it('the cloud refuses it', async () => {
    api.addUpdateEffects.mockResolvedValueOnce(undefined);

    await save.click();

    await expectNothingLost();
    expect(document.querySelector('[role=alertdialog]')).toBeNull();
    await expectSavedNow();
  });

  it('the cloud doesn’t return its effects', async () => {
    api.getEffects.mockRejectedValueOnce(new Error('Network Error'));

    await save.click();
    await button('OK').click();

    await expectNothingLost();
    await expectSavedNow();
  });

  it('the cloud saves it, but its response is lost', async () => {
    api.addUpdateEffects.mockImplementationOnce(async (effects: Effect[]) => {
      cloud.store(effects);
      throw new Error('Network Error');
    });

    await save.click();
    await button('OK').click();

    await expectNothingLost();
    await expectSavedNow();
  });

  async function expectNothingLost() {
    await expect.element(save).toBeEnabled();
    expect(listSteps()).toEqual(stepsBefore);
    expect(home.store.getState().effects.list).toEqual(scenes);
  }

  async function expectSavedNow() {
    await save.click();
    await expect.poll(openScreen).toBe(Route.TAB);
    expect(cloud.effects.at(-1)).toMatchObject({ id: FIRST_FREE_ID, label: 'Mine', cwww: true });
  }
});

it('imports the steps and the sound of a scene, and "undo" restores the old steps', async () => {
  navigate(ModalRoute.ADD_EFFECT, { rgb: true });
  await expect.poll(listSteps).toHaveLength(1);
  const stepsBefore = listSteps();

  await button('Import effect').click();
  chooseOnOpenScreen('handleSelectScene', FIREPLACE);
  await expect.poll(listSteps).toHaveLength(2);
  await expect.element(page.getByText('Fire Crackling')).toBeVisible();

  await button('undo').click();
  expect(listSteps()).toEqual(stepsBefore);
});

/** Returns the texts of all steps. */
function listSteps() {
  return [...document.querySelectorAll('[aria-expanded]')].map((step) => step.textContent);
}

async function openFirstStep() {
  await page.getByRole('button', { name: 'CW' }).click();
}

async function setDurationToTwoSeconds() {
  await button('00:00:05:00').click();
  for (const key of ['backspace', 'backspace', 'backspace', '2', '00']) await button(key).click();
  await button('Set time').click();
}
