import { beforeEach, describe, expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { effectActions } from '#/devices/effects/effectsSlice';
import { getWhiteFamilies } from '#/devices/products/whiteRanges';
import { button } from '#/ui/testing/button';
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

  const openWhites = (lamps: string[]) =>
    navigate(SELECT_COLOR_TEMPERATURE, {
      header: {},
      handleSelectColorTemperature: ignoreChoice,
      ...getWhiteFamilies(lamps),
    });

  it('a vintage lamp the warmest white, but no daylight', async () => {
    openWhites([VINTAGE_LAMP]);

    await expectTiles({ offered: ['Warm', 'Ambient', 'Vibrant'], missing: ['Daylight'] });
  });

  it('any other lamp daylight, but not the warmest white', async () => {
    openWhites([OTHER_LAMP]);

    await expectTiles({ offered: ['Ambient', 'Vibrant', 'Daylight'], missing: ['Warm'] });
  });

  it('both lamps together only the whites that both can show', async () => {
    openWhites([VINTAGE_LAMP, OTHER_LAMP]);

    await expectTiles({ offered: ['Ambient', 'Vibrant'], missing: ['Warm', 'Daylight'] });
  });
});

describe('the picker for scenes offers', () => {
  const choice = { header: {}, handleSelectScene: ignoreChoice };

  it('an LED shield only colourful scenes, because it can’t show white', async () => {
    navigate(SELECT_SCENE, { ...choice, ...LED_SHIELD });

    await expectTiles({
      offered: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE],
      missing: [WHITE_SCENE, PURIFIER_SCENARIO],
    });
  });

  it('only white scenes if one of the lamps can’t show colours', async () => {
    navigate(SELECT_SCENE, { ...choice, ...COLOUR_AND_WHITE_LAMP });

    await expectTiles({
      offered: [WHITE_SCENE],
      missing: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE, PURIFIER_SCENARIO],
    });
  });
});

describe('the picker for the template of a new scene offers', () => {
  it('a colour lamp all built-in scenes, but not the user’s own', async () => {
    navigate(IMPORT_EFFECT, { handleSelectScene: ignoreChoice, ...COLOUR_LAMP });

    await expectTiles({ offered: [COLOURFUL_SCENE, WHITE_SCENE], missing: [OWN_COLOURFUL_SCENE] });
  });

  it('an LED shield only colourful scenes', async () => {
    navigate(IMPORT_EFFECT, { handleSelectScene: ignoreChoice, ...LED_SHIELD });

    await expectTiles({ offered: [COLOURFUL_SCENE], missing: [WHITE_SCENE] });
  });
});

it('the picker for the scenarios of air purifiers offers no scenes for lamps', async () => {
  navigate(SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

  await expectTiles({ offered: [PURIFIER_SCENARIO], missing: [OWN_COLOURFUL_SCENE, WHITE_SCENE] });
});
