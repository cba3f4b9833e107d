import { beforeEach, describe, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import {
  chooseScenario,
  chooseSceneFor,
  chooseTemplateFor,
  chooseWhiteFor,
  expectTiles,
  startAppWithOwnScene,
} from './testing/scenePickers';

const ownColourfulScene = 'My colourful scene';
const colourfulScene = 'Fireplace';
const whiteScene = 'Warm White';
const purifierScenario = 'Good morning 10 min.'; // The app stores scenes and scenarios in one list.

beforeEach(() => startAppWithOwnScene(ownColourfulScene));

describe('the picker for whites', () => {
  const vintageLamp = ProductIds.G95;
  const otherLamp = ProductIds.E27;

  it('offers a vintage lamp the warmest white, but no daylight', async () => {
    chooseWhiteFor(vintageLamp);

    await expectTiles({ offered: ['Warm', 'Ambient', 'Vibrant'], missing: ['Daylight'] });
  });

  it('offers any other lamp daylight, but not the warmest white', async () => {
    chooseWhiteFor(otherLamp);

    await expectTiles({ offered: ['Ambient', 'Vibrant', 'Daylight'], missing: ['Warm'] });
  });

  it('offers both lamps together only the whites that both can show', async () => {
    chooseWhiteFor(vintageLamp, otherLamp);

    await expectTiles({ offered: ['Ambient', 'Vibrant'], missing: ['Warm', 'Daylight'] });
  });
});

describe('the picker for scenes', () => {
  it('offers an LED shield only colourful scenes, because it can’t show white', async () => {
    chooseSceneFor('an LED shield');

    await expectTiles({
      offered: [ownColourfulScene, colourfulScene],
      missing: [whiteScene, purifierScenario],
    });
  });

  it('offers only white scenes if one of the lamps can’t show colours', async () => {
    chooseSceneFor('a colour lamp and a white lamp');

    await expectTiles({
      offered: [whiteScene],
      missing: [ownColourfulScene, colourfulScene, purifierScenario],
    });
  });
});

describe('the picker for the template of a new scene', () => {
  it('offers a colour lamp all built-in scenes, but not the user’s own', async () => {
    chooseTemplateFor('a colour lamp');

    await expectTiles({ offered: [colourfulScene, whiteScene], missing: [ownColourfulScene] });
  });

  it('offers an LED shield only colourful scenes', async () => {
    chooseTemplateFor('an LED shield');

    await expectTiles({ offered: [colourfulScene], missing: [whiteScene] });
  });
});

it('the picker for the scenarios of air purifiers offers no scenes for lamps', async () => {
  chooseScenario();

  await expectTiles({ offered: [purifierScenario], missing: [ownColourfulScene, whiteScene] });
});
