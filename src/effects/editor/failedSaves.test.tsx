import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { FIRST_FREE_ID } from '../testing/effectsCloud';
import { type EditorHome, openEditorHome } from './testing/openEditorHome';

// A user creates the effect "Mine" for white lamps, with two steps. If it can't be saved, it stays in the editor, and the
// user can try again.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

/** The effect as it is stored. `cwww` means that it is for white lamps. */
const mine = { id: FIRST_FREE_ID, label: 'Mine', cwww: true };

let home: EditorHome;

beforeEach(async () => {
  home = await openEditorHome();
  await home.openNewEffect('white lamps');
  await userEvent.fill(home.nameField, 'Mine');
  await home.addStep();
});

it.each([
  ['the cloud refuses it', () => home.saveAndGetRefused()],
  ['the cloud can’t be reached', () => home.saveWithoutConnection()],
])('a new effect stays in the editor if %s', async (_, tryToSave) => {
  const steps = home.listSteps();
  await tryToSave();
  expect(home.listSteps()).toEqual(steps);
  expect(home.getNewEffects()).toEqual({ inCloud: [], onPhone: [] });

  await home.save();
  expect(home.getNewEffects()).toMatchObject({ inCloud: [mine], onPhone: [mine] });
});

it('a new effect isn’t saved twice if the user tries again because a response of the cloud was lost', async () => {
  const steps = home.listSteps();
  await home.saveAndLoseResponse();
  expect(home.listSteps()).toEqual(steps);
  expect(home.getNewEffects()).toMatchObject({ inCloud: [mine], onPhone: [] });

  await home.save();
  expect(home.getNewEffects()).toMatchObject({ inCloud: [mine], onPhone: [mine] });
});
