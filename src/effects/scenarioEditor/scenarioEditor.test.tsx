import { beforeEach, expect, it, vi } from 'vitest';
import { button } from '../testing/showScreens';
import { openScenarioHome, type ScenarioHome } from './testing/openScenarioHome';

// A scenario is a programme for air purifiers. It consists of phases, each with a mode and a duration.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

let home: ScenarioHome;

beforeEach(async () => {
  home = await openScenarioHome();
});

it('a new scenario is saved in the cloud and on the phone', async () => {
  await home.openNewScenario(' Reading '); // already has a phase of 10 minutes in gust mode
  await button('Add phase').click();
  await button('Sleep mode').click();
  await home.save();

  const saved = home.inCloud('Reading'); // without the spaces
  expect(saved).toMatchObject({
    id: 206, // the built-in scenarios have the ids 200 to 205
    phases: ['10 min. gust', '10 min. sleep'],
    duration: 20,
    air_purifier: true,
    icon: 'scene_star',
  });
  expect(home.onPhone('Reading')).toEqual(saved);
});

it('a built-in scenario keeps its translated name when the user changes a phase', async () => {
  await home.openScenario('Smoking'); // 7 minutes in pet mode, and then 3 in gust mode
  await home.selectStormMode();
  await home.save();

  const keyOfTranslatedName = 'smoking';
  expect(home.inCloud(keyOfTranslatedName)).toMatchObject({
    id: 201,
    phases: ['7 min. storm', '3 min. gust'],
    duration: 10,
  });
});

it('a scenario can’t be saved without phases', async () => {
  await home.openNewScenario('Reading');
  await expect.element(home.saveButton).toBeEnabled();

  home.removePhase();
  await expect.element(home.saveButton).toBeDisabled();
});

it('a scenario can’t be saved if its phases take no time', async () => {
  home.storeWithoutDuration('Cooking');
  await home.openScenario('Cooking');
  await expect.element(home.saveButton).toBeDisabled();

  await button('Add phase').click(); // takes 10 minutes
  await expect.element(home.saveButton).toBeEnabled();
});
