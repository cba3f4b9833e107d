import { beforeEach, describe, expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { effectActions } from '#/devices/effects/effectsSlice';
import { getWhiteFamilies } from '#/devices/products/whiteRanges';
import { ImportEffectScreen } from './ImportEffectScreen';
import { SelectColorTemperatureScreen, SelectScenarioScreen, SelectSceneScreen } from './SelectTileScreens';

// Users choose whites and scenes in pickers, which offer only what all selected lamps can show.

const { SELECT_COLOR_TEMPERATURE, SELECT_SCENE, SELECT_SCENARIO, IMPORT_EFFECT } = ModalRoute;

const OWN_COLOURFUL_SCENE = 'My colourful scene';
const COLOURFUL_SCENE = 'Fireplace';
const WHITE_SCENE = 'Warm White';
const PURIFIER_SCENARIO = 'Good morning 10 min.'; // The app stores scenes and scenarios in one list.

const ignoreChoice = () => {};

// How editors describe the lamps that will play a scene.
const COLOUR_LAMP = { isAllDevicesRgb: true, someDevicesLedShield: false };
const LED_SHIELD = { isAllDevicesRgb: false, someDevicesLedShield: true };
const COLOUR_AND_WHITE_LAMP = { isAllDevicesRgb: false, someDevicesLedShield: false };

beforeEach(async () => {
  const home = openTestControls();
  const builtInScenes = home.store.getState().effects.list;
  const colourful = { rgb: true, rgb_cwww: true, colors: ['#ffffff'] };
  const ownScene = { id: 290, label: OWN_COLOURFUL_SCENE, commands: '', ...colourful };
  home.store.dispatch(effectActions.setEffects([...builtInScenes, ownScene]));
  await showScreens(home, {
    Home: EmptyScreen,
    [SELECT_COLOR_TEMPERATURE]: SelectColorTemperatureScreen,
    [SELECT_SCENE]: SelectSceneScreen,
    [SELECT_SCENARIO]: SelectScenarioScreen,
    [IMPORT_EFFECT]: ImportEffectScreen,
  });
});

/** Expects that the open picker has the offered tiles, and none of the missing ones. */
async function expectTiles({ offered, missing }: { offered: string[]; missing: string[] }) {
  for (const name of offered) await expect.element(button(name)).toBeVisible();
  for (const name of missing) await expect.element(button(name)).not.toBeInTheDocument();
}

describe('the picker for whites offers', () => {
  const { G95: VINTAGE_LAMP, E27: OTHER_LAMP } = ProductIds;

  it.each([
    [
      'a vintage lamp the warmest white, but no daylight',
      { lamps: [VINTAGE_LAMP], offered: ['Warm', 'Ambient', 'Vibrant'], missing: ['Daylight'] },
    ],
    [
      'any other lamp daylight, but not the warmest white',
      { lamps: [OTHER_LAMP], offered: ['Ambient', 'Vibrant', 'Daylight'], missing: ['Warm'] },
    ],
    [
      'both lamps together only the whites that both can show',
      { lamps: [VINTAGE_LAMP, OTHER_LAMP], offered: ['Ambient', 'Vibrant'], missing: ['Warm', 'Daylight'] },
    ],
  ])('%s', async (_, { lamps, offered, missing }) => {
    const handlers = { header: {}, handleSelectColorTemperature: ignoreChoice };
    navigate(SELECT_COLOR_TEMPERATURE, { ...handlers, ...getWhiteFamilies(lamps) });

    await expectTiles({ offered, missing });
  });
});

describe('the picker for scenes offers', () => {
  it.each([
    [
      'an LED shield only colourful scenes, because it can’t show white',
      {
        lamps: LED_SHIELD,
        offered: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE],
        missing: [WHITE_SCENE, PURIFIER_SCENARIO],
      },
    ],
    [
      'only white scenes if one of the lamps can’t show colours',
      {
        lamps: COLOUR_AND_WHITE_LAMP,
        offered: [WHITE_SCENE],
        missing: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE, PURIFIER_SCENARIO],
      },
    ],
  ])('%s', async (_, { lamps, offered, missing }) => {
    navigate(SELECT_SCENE, { header: {}, handleSelectScene: ignoreChoice, ...lamps });

    await expectTiles({ offered, missing });
  });
});

describe('the picker for the template of a new scene offers', () => {
  it.each([
    [
      'a colour lamp all built-in scenes, but not the user’s own',
      { lamps: COLOUR_LAMP, offered: [COLOURFUL_SCENE, WHITE_SCENE], missing: [OWN_COLOURFUL_SCENE] },
    ],
    [
      'an LED shield only colourful scenes',
      { lamps: LED_SHIELD, offered: [COLOURFUL_SCENE], missing: [WHITE_SCENE] },
    ],
  ])('%s', async (_, { lamps, offered, missing }) => {
    navigate(IMPORT_EFFECT, { handleSelectScene: ignoreChoice, ...lamps });

    await expectTiles({ offered, missing });
  });
});

it('the picker for the scenarios of air purifiers offers no scenes for lamps', async () => {
  navigate(SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

  await expectTiles({ offered: [PURIFIER_SCENARIO], missing: [OWN_COLOURFUL_SCENE, WHITE_SCENE] });
});
