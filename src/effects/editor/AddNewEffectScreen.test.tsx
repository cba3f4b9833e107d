import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScene } from '#/control/testing/choose';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { effectsCloud } from '../testing/effectsCloud';
import type { EffectFamilies } from './effectSteps';
import { FIRST_FREE_ID, failToSave, nameField, save, showEffectScreens, siren } from './testing/effectEditor';

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** The buttons that open the steps. Their texts name the cold white, "CW". */
const stepButtons = page.getByRole('button', { name: /CW/ });

let home: Awaited<ReturnType<typeof showEffectScreens>>;
const getEffectsOnPhone = () => home.store.getState().effects.list;

beforeEach(async () => {
  home = await showEffectScreens();
});

describe('a new effect for colour lamps', () => {
  beforeEach(() => openNewEffect({ rgb_cwww: true }));

  it('can be saved once it has a name', async () => {
    await expect.element(button('Save')).toBeDisabled();

    await userEvent.fill(nameField, '  ');
    await expect.element(button('Save')).toBeDisabled();

    await userEvent.fill(nameField, 'Mine');
    await expect.element(button('Save')).toBeEnabled();
  });

  it('is saved with the colour of its step', async () => {
    await userEvent.fill(nameField, 'Mine');
    await stepButtons.click();
    await userEvent.fill(page.getByRole('textbox', { name: 'HEX' }), 'FF0000');
    await userEvent.fill(page.getByRole('textbox', { name: 'green' }), '128'); // red and blue stay the same
    await expect.element(stepButtons).toHaveTextContent('R255G128B0CW0%WW0%5 s');
    await save();

    const saved = {
      id: FIRST_FREE_ID,
      label: 'Mine',
      colors: ['#ff8000'],
      rgb_cwww: true,
      commands: '5ch 65535 32896 0 0 0 65535 0;p 5000;',
    };
    expect(effectsCloud.effects).toEqual([siren, expect.objectContaining(saved)]);
  });

  it('is saved with the duration of its step', async () => {
    await userEvent.fill(nameField, 'Mine');
    await stepButtons.click();
    await button('00:00:05:00').click(); // opens a keypad for the duration, which is 5 seconds
    await button('00').click(); // moves the digits to the left: 00:05:00:00, which is 5 minutes
    await button('Set time').click();
    await expect.element(stepButtons).toHaveTextContent('5 m');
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
    const fromOtherPhone = { ...siren, id: FIRST_FREE_ID, label: 'From afar' };
    effectsCloud.store([fromOtherPhone]);
    await save();

    const renumbered = expect.objectContaining({ id: FIRST_FREE_ID + 1, label: 'Mine' });
    expect(effectsCloud.effects).toEqual([siren, fromOtherPhone, renumbered]);
    expect(getEffectsOnPhone()).toMatchObject(effectsCloud.effects);
  });

  it('can import the steps and the sound of another effect', async () => {
    await importFireplace();
    await expect.poll(listSteps).toHaveLength(2);
    await expect.element(page.getByText('Fire Crackling')).toBeVisible();
  });

  it('gets its old steps back if the user undoes an import', async () => {
    const oldSteps = listSteps();
    await importFireplace();
    await expect.poll(listSteps).toHaveLength(2);

    await button('undo').click();

    await expect.poll(listSteps).toEqual(oldSteps);
  });
});

const mine = expect.objectContaining({ id: FIRST_FREE_ID, label: 'Mine', cwww: true });

describe.each([
  ['the cloud refuses a new effect', { prepareFailure: effectsCloud.refuseNextSave, inCloud: [siren] }],
  ['the other effects can’t be read', { prepareFailure: effectsCloud.failNextRead, inCloud: [siren] }],
  ['only the response is lost', { prepareFailure: effectsCloud.loseNextResponse, inCloud: [siren, mine] }],
])('if %s at the first attempt to save,', (_, { prepareFailure, inCloud }) => {
  let steps: string[];

  beforeEach(async () => {
    await openNewEffect({ cwww: true });
    await userEvent.fill(nameField, 'Mine');
    await button('Add color').click();
    await expect.poll(listSteps).toHaveLength(2);
    steps = listSteps();
    prepareFailure();
    await failToSave();
    expect(effectsCloud.effects).toEqual(inCloud);
  });

  it('the new effect stays in the editor, and is not on the phone yet', () => {
    expect(listSteps()).toEqual(steps);
    expect(getEffectsOnPhone()).toEqual([siren]);
  });

  it('the new effect is saved only once by a second attempt', async () => {
    await save();

    expect(effectsCloud.effects).toEqual([siren, mine]);
    expect(getEffectsOnPhone()).toEqual([siren, mine]);
  });
});

/** Opens a new effect for these lamps. It has one step with a random colour. */
async function openNewEffect(families: EffectFamilies) {
  navigate(ModalRoute.ADD_EFFECT, families);
  await expect.element(stepButtons).toBeVisible();
}

/** Imports "Fireplace", an effect of the app with two steps and a sound. */
async function importFireplace() {
  const FIREPLACE = 108;
  await button('Import effect').click();
  chooseScene(FIREPLACE);
}

/** Returns the levels and the duration of each step, such as "R255G0B0CW0%WW0%5 s" for red. */
function listSteps() {
  return stepButtons.elements().map((step) => step.textContent);
}
