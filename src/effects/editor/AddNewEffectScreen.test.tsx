import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScene } from '#/control/testing/choose';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { effectsCloud } from '../testing/effectsCloud';
import type { EffectFamilies } from './effectSteps';
import {
  failToSave,
  nameField,
  save,
  saveButton,
  showEffectScreens,
  siren,
  stepButtons,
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
    await stepButtons.click();
    await userEvent.fill(page.getByRole('textbox', { name: 'HEX' }), 'FF8000');
    await expect.element(stepButtons).toHaveTextContent('R255G128B0CW0%WW0%5 s');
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
  });

  it('its two steps and its sound replace the old step', async () => {
    await expect.poll(listSteps).toHaveLength(2);
    await expect.element(page.getByText('Fire Crackling')).toBeVisible();
  });

  it('"undo" restores the old step', async () => {
    await expect.poll(listSteps).toHaveLength(2);
    await button('undo').click();
    await expect.poll(listSteps).toEqual(oldSteps);
  });
});

describe('a new effect that can’t be saved at first', () => {
  const mine = expect.objectContaining({ id: 100, label: 'Mine', cwww: true });

  beforeEach(async () => {
    await openNewEffect({ cwww: true });
    await userEvent.fill(nameField, 'Mine');
    await button('Add color').click();
    await expect.poll(listSteps).toHaveLength(2);
  });

  it.each([
    ['the cloud refuses it', { prepareFailure: effectsCloud.refuseNextSave, inCloud: [siren] }],
    // The editor reads the other effects first.
    ['the cloud can’t be reached', { prepareFailure: effectsCloud.failNextRead, inCloud: [siren] }],
    [
      'only the response of the cloud is lost',
      { prepareFailure: effectsCloud.loseNextResponse, inCloud: [siren, mine] },
    ],
  ])('stays in the editor if %s, and is then saved only once', async (_, { prepareFailure, inCloud }) => {
    const stepsBefore = listSteps();

    prepareFailure();
    await failToSave();
    expect(listSteps()).toEqual(stepsBefore);
    expect(getEffectsOnPhone()).toEqual([siren]);
    expect(effectsCloud.effects).toEqual(inCloud);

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

/** Returns the levels and the duration of each step, such as "R255G0B0CW0%WW0%5 s" for red. */
function listSteps() {
  return stepButtons.elements().map((step) => step.textContent);
}
