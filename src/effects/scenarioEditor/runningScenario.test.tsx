import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openScenarioHome, type ScenarioHome } from './testing/openScenarioHome';

// A scenario is a programme for air purifiers. "Cooking" takes 10 minutes: 7 in pet mode, and then 3 in gust mode.

vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));

let home: ScenarioHome;

beforeEach(async () => {
  home = await openScenarioHome();
});

describe.each(['cloud', 'local'] as const)('with a %s connection, a changed scenario', (connection) => {
  it('starts again on the purifier that runs it', async () => {
    home.addPurifier('Kitchen', { connection, runs: 'Cooking' });
    home.addPurifier('Bedroom', { connection }); // runs nothing, and stays like that

    await home.changeFirstPhaseToStormMode('Cooking');

    expect(home.takeCommands()).toEqual(['Kitchen starts Cooking: 7 min. storm, 3 min. gust']);
  });

  it('takes its full 10 minutes again', async () => {
    home.addPurifier('Kitchen', { connection, runs: 'Cooking', minutesLeft: 2 });

    await home.changeFirstPhaseToStormMode('Cooking');

    expect(home.getMinutesLeft('Cooking')).toBe(10);
  });
});

it('a purifier stops when the user removes its scenario', async () => {
  home.addPurifier('Kitchen', { runs: 'Cooking' });

  await home.removeScenario('Cooking');

  expect(home.takeCommands()).toEqual(['Kitchen stops']);
  expect(home.getRemovedFromCloud()).toEqual(['Cooking']);
});

it('a purifier continues if the cloud refuses to remove its scenario', async () => {
  home.addPurifier('Kitchen', { runs: 'Cooking' });
  const cooking = home.onPhone('Cooking');

  await home.removeScenarioAndGetRefused('Cooking');

  expect(home.takeCommands()).toEqual([]);
  expect(home.onPhone('Cooking')).toEqual(cooking);
});
