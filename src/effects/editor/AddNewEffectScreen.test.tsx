import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep } from '#/devices/testing/scripts';
import { chooseScene } from '../testing/choose';
import { effectsCloud, FIRST_FREE_ID } from '../testing/effectsCloud';
import { button, EmptyScreen, openScreen, showScreens } from '../testing/showScreens';
import { AddNewEffectScreen } from './AddNewEffectScreen';

/*
 * An effect is a list of steps, each with a colour and a duration. On this screen, a user creates one for a kind of
 * lamps: colour lamps (`rgb_cwww`), white lamps (`cwww`) or the LED shield (`rgb`).
 */

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

const screens = {
  [Route.TAB]: EmptyScreen,
  [ModalRoute.ADD_EFFECT]: AddNewEffectScreen,
  [ModalRoute.IMPORT_EFFECT]: EmptyScreen,
};

let home: ReturnType<typeof openTestControls>;

const save = button('Save');
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const untilClosed = () => expect.poll(openScreen).toBe(Route.TAB);

beforeEach(async () => {
  effectsCloud.reset();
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
    await untilClosed();

    const orange = { red: FULL, green: 32_896, blue: 0 }; // in hexadecimal, 32896 is 8080
    expect(effectsCloud.effects.at(-1)).toMatchObject({
      label: 'Mine',
      colors: ['#ff8000'],
      rgb_cwww: true,
      commands: lampStep({ ...orange, fade: 0, wait: 2000 }),
    });
  });

  it('gets another name if a built-in scene has the same one', async () => {
    await userEvent.fill(field('Name'), 'Party ');
    await save.click();
    await untilClosed();
    expect(effectsCloud.effects.at(-1)?.label).toBe('Party copy');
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
    effectsCloud.store([fromOtherPhone]);

    await save.click();
    await untilClosed();

    expect(effectsCloud.find(FIRST_FREE_ID)).toEqual(fromOtherPhone);
    expect(effectsCloud.find(FIRST_FREE_ID + 1)?.label).toBe('Mine');
    expect(home.store.getState().effects.list).toMatchObject(effectsCloud.effects);
  });
});

describe('in an orange step,', () => {
  beforeEach(async () => {
    navigate(ModalRoute.ADD_EFFECT, { rgb_cwww: true });
    await openFirstStep();
    await userEvent.fill(field('HEX'), 'FF8800');
    await expect.poll(shownColor).toEqual({ red: 255, green: 136, blue: 0 });
  });

  it.each([
    ['a short hex colour works', { input: 'HEX', typed: '08F', color: { red: 0, green: 136, blue: 255 } }],
    [
      '"#" and spaces are ignored',
      { input: 'HEX', typed: '#ff8000 ', color: { red: 255, green: 128, blue: 0 } },
    ],
    ['commas are ignored', { input: 'red', typed: '12,', color: { red: 12, green: 136, blue: 0 } }],
    ['an empty field means 0', { input: 'green', typed: '', color: { red: 255, green: 0, blue: 0 } }],
    ['300 means 255', { input: 'blue', typed: '300', color: { red: 255, green: 136, blue: 255 } }],
  ])('%s', async (_, { input, typed, color }) => {
    await userEvent.fill(field(input), typed);
    await expect.poll(shownColor).toEqual(color);
  });
});

describe('a new effect stays in the editor and can be saved later', () => {
  let stepsBefore: unknown;

  beforeEach(async () => {
    navigate(ModalRoute.ADD_EFFECT, { cwww: true });
    await userEvent.fill(field('Name'), 'Mine');
    await button('Add color').click();
    await expect.poll(listSteps).toHaveLength(2);
    stepsBefore = listSteps();
  });

  it('if the cloud refuses it', async () => {
    effectsCloud.refuseNextSave();
    await save.click();

    await expectNothingLost();
    // The app's API has already told the user about the refusal.
    expect(document.querySelector('[role=alertdialog]')).toBeNull();
    await expectCanBeSaved();
  });

  it('if the cloud doesn’t return the other effects, which are read first', async () => {
    effectsCloud.failNextRead();
    await save.click();
    await button('OK').click();

    await expectNothingLost();
    await expectCanBeSaved();
  });

  it('if the cloud has saved it, but its response is lost', async () => {
    effectsCloud.loseNextResponse();
    await save.click();
    await button('OK').click();

    await expectNothingLost();
    await expectCanBeSaved();
  });

  async function expectNothingLost() {
    await expect.element(save).toBeEnabled();
    expect(listSteps()).toEqual(stepsBefore);
    expect(home.store.getState().effects.list).toEqual(scenes);
  }

  async function expectCanBeSaved() {
    await save.click();
    await untilClosed();
    expect(effectsCloud.effects.at(-1)).toMatchObject({ id: FIRST_FREE_ID, label: 'Mine', cwww: true });
  }
});

describe('when the user imports the scene "Fireplace"', () => {
  let stepsBefore: unknown;
  beforeEach(async () => {
    navigate(ModalRoute.ADD_EFFECT, { rgb: true });
    await expect.poll(listSteps).toHaveLength(1);
    stepsBefore = listSteps();

    await button('Import effect').click();
    const fireplace = 108;
    chooseScene(fireplace);
  });

  it('its two steps and its sound replace those of the effect', async () => {
    await expect.poll(listSteps).toHaveLength(2);
    await expect.element(page.getByText('Fire Crackling')).toBeVisible();
  });

  it('"undo" restores the old steps', async () => {
    await expect.poll(listSteps).toHaveLength(2);
    await button('undo').click();
    await expect.poll(listSteps).toEqual(stepsBefore);
  });
});

/** Returns the texts of all steps: their channels and durations. */
function listSteps() {
  return [...document.querySelectorAll('[aria-expanded]')].map((step) => step.textContent);
}

/** Returns the colour in the text of the only step, such as "R255G136B0CW0%WW0%5s". */
function shownColor() {
  const [step] = listSteps();
  const [red, green, blue] = /R(\d+)G(\d+)B(\d+)/.exec(step!)!.slice(1).map(Number);
  return { red, green, blue };
}

async function openFirstStep() {
  const nameOfColdWhite = 'CW';
  await page.getByRole('button', { name: nameOfColdWhite }).click();
}

/** Replaces the five seconds on the keypad for durations, whose last two digits are hundredths. */
async function setDurationToTwoSeconds() {
  await button('00:00:05:00').click();
  for (const key of ['backspace', 'backspace', 'backspace', '2', '00']) await button(key).click();
  await button('Set time').click();
}
