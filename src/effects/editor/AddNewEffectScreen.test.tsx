import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScene } from '#/control/testing/choose';
import { button } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { effectsCloud } from '../testing/effectsCloud';
import type { EffectFamilies } from './effectSteps';
import {
  nameField,
  save,
  saveAndGetRefused,
  saveAndSeeError,
  saveButton,
  showEffectScreens,
  siren,
  steps,
} from './testing/effectEditor';

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

// A new effect gets the first free id. The lowest one is 100.

let home: Awaited<ReturnType<typeof showEffectScreens>>;
const getEffectsOnPhone = () => home.store.getState().effects.list;

beforeEach(async () => {
  home = await showEffectScreens();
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

  it('is saved with the colour of its step', async () => {
    await userEvent.fill(nameField, 'Mine');
    await steps.click();
    await userEvent.fill(page.getByRole('textbox', { name: 'HEX' }), 'FF8000');
    await expect.element(steps).toHaveTextContent('R255G128B0CW0%WW0%5 s');
    await save();

    const saved = {
      id: 100,
      label: 'Mine',
      colors: ['#ff8000'],
      rgb_cwww: true,
      commands: '5ch 65535 32896 0 0 0 65535 0;p 5000;',
    };
    expect(effectsCloud.effects).toEqual([siren, expect.objectContaining(saved)]);
  });

  it('is saved with the duration of its step', async () => {
    await userEvent.fill(nameField, 'Mine');
    await steps.click();
    await button('00:00:05:00').click(); // five seconds
    await button('00').click(); // adds two zeros: 00:05:00:00, which is five minutes
    await button('Set time').click();
    await expect.element(steps).toHaveTextContent('5 m');
    await save();

    const inMilliseconds = 'p 300000;';
    expect(effectsCloud.effects.at(-1)?.commands).toContain(inMilliseconds);
  });

  it('gets another name if the app already has an effect with the same one', async () => {
    await userEvent.fill(nameField, 'Siren ');
    await save();
    expect(effectsCloud.effects).toEqual([siren, expect.objectContaining({ label: 'Siren copy' })]);
  });

  it('gets another id if another phone creates an effect in the meantime', async () => {
    await userEvent.fill(nameField, 'Mine');
    const fromOtherPhone = { id: 100, label: 'From afar', colors: ['#ffffff'], commands: '' };
    effectsCloud.store([fromOtherPhone]);
    await save();

    const mine = expect.objectContaining({ id: 101, label: 'Mine' });
    expect(effectsCloud.effects).toEqual([siren, fromOtherPhone, mine]);
    expect(getEffectsOnPhone()).toMatchObject(effectsCloud.effects);
  });
});

// The app's own effects can be imported. "Fireplace" has two steps and a sound.
describe('when the user imports "Fireplace",', () => {
  let oldSteps: string[];

  beforeEach(async () => {
    await openNewEffect({ rgb_cwww: true });
    oldSteps = listSteps();
    await button('Import effect').click();
    const fireplace = 108;
    chooseScene(fireplace);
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
  const mine = expect.objectContaining({ id: 100, label: 'Mine', cwww: true });
  let stepsBefore: string[];

  beforeEach(async () => {
    await openNewEffect({ cwww: true });
    await userEvent.fill(nameField, 'Mine');
    await button('Add color').click();
    await expect.poll(listSteps).toHaveLength(2);
    stepsBefore = listSteps();
  });

  it.each([
    ['the cloud refuses it', { tryToSave: saveAndGetRefused }],
    ['the cloud can’t be reached', { tryToSave: saveWithoutConnection }],
  ])('stays in the editor if %s, and can be saved later', async (_, { tryToSave }) => {
    await tryToSave();
    expect(listSteps()).toEqual(stepsBefore);
    expect(effectsCloud.effects).toEqual([siren]);
    expect(getEffectsOnPhone()).toEqual([siren]);

    await save();
    expect(effectsCloud.effects).toEqual([siren, mine]);
    expect(getEffectsOnPhone()).toEqual([siren, mine]);
  });

  it('isn’t saved twice if only the response of the cloud was lost', async () => {
    effectsCloud.loseNextResponse();
    await saveAndSeeError();
    expect(listSteps()).toEqual(stepsBefore);
    expect(effectsCloud.effects).toEqual([siren, mine]);
    expect(getEffectsOnPhone()).toEqual([siren]);

    await save();
    expect(effectsCloud.effects).toEqual([siren, mine]);
    expect(getEffectsOnPhone()).toEqual([siren, mine]);
  });

  /** The editor first reads the other effects from the cloud, which fails. */
  async function saveWithoutConnection() {
    effectsCloud.failNextRead();
    await saveAndSeeError();
  }
});

/** Opens a new effect for these lamps. It has one step with a random colour. */
async function openNewEffect(families: EffectFamilies) {
  navigate(ModalRoute.ADD_EFFECT, families);
  await expect.element(steps).toBeVisible();
}

/** Returns the levels and the duration of each step, such as "R255G0B0CW0%WW0%5 s" for red. */
function listSteps() {
  return steps.elements().map((step) => step.textContent);
}
