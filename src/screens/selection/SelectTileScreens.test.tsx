import { beforeEach, describe, expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { effectActions } from '#/devices/effects/effectsSlice';
import { getWhiteFamilies } from '#/devices/products/whiteRanges';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { ImportEffectScreen } from './ImportEffectScreen';
import { SelectColorTemperatureScreen, SelectScenarioScreen, SelectSceneScreen } from './SelectTileScreens';

// Lamps play scenes, and air purifiers play scenarios. The app stores both in one list.
const OWN_COLOURFUL_SCENE = 'My colourful scene';
const BUILT_IN_COLOURFUL_SCENE = 'Fireplace';
const BUILT_IN_WHITE_SCENE = 'Warm White';
const SCENARIO = 'Good morning 10 min.';

beforeEach(async () => {
  const home = openTestControls();
  const builtInScenes = home.store.getState().effects.list;
  const colourful = { rgb: true, rgb_cwww: true };
  const ownScene = { id: 290, label: OWN_COLOURFUL_SCENE, ...colourful, colors: ['#ffffff'], commands: '' };
  home.store.dispatch(effectActions.setEffects([...builtInScenes, ownScene]));
  await showScreens(home, {
    Home: EmptyScreen,
    [ModalRoute.SELECT_COLOR_TEMPERATURE]: SelectColorTemperatureScreen,
    [ModalRoute.SELECT_SCENE]: SelectSceneScreen,
    [ModalRoute.SELECT_SCENARIO]: SelectScenarioScreen,
    [ModalRoute.IMPORT_EFFECT]: ImportEffectScreen,
  });
});

const ignoreChoice = () => {};

describe('the picker for whites', () => {
  const vintageLamp = ProductIds.G95;
  const otherLamp = ProductIds.E27;

  function openFor(...productIds: string[]) {
    const params = { header: {}, handleSelectColorTemperature: ignoreChoice };
    navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, { ...params, ...getWhiteFamilies(productIds) });
  }

  it('offers a vintage lamp the warmest white, but no daylight', async () => {
    openFor(vintageLamp);

    await expectTiles({ offered: ['Warm', 'Ambient', 'Vibrant'], missing: ['Daylight'] });
  });

  it('offers any other lamp daylight, but not the warmest white', async () => {
    openFor(otherLamp);

    await expectTiles({ offered: ['Ambient', 'Vibrant', 'Daylight'], missing: ['Warm'] });
  });

  it('offers both lamps together only the whites that both can show', async () => {
    openFor(vintageLamp, otherLamp);

    await expectTiles({ offered: ['Ambient', 'Vibrant'], missing: ['Warm', 'Daylight'] });
  });
});

describe('the picker for scenes', () => {
  const params = { header: {}, handleSelectScene: ignoreChoice };

  it('offers an LED shield only colourful scenes', async () => {
    navigate(ModalRoute.SELECT_SCENE, { ...params, someDevicesLedShield: true });

    await expectTiles({
      offered: [OWN_COLOURFUL_SCENE, BUILT_IN_COLOURFUL_SCENE],
      missing: [BUILT_IN_WHITE_SCENE, SCENARIO],
    });
  });

  it('offers only white scenes if not all lamps can show colours', async () => {
    navigate(ModalRoute.SELECT_SCENE, { ...params, isAllDevicesRgb: false });

    await expectTiles({ offered: [BUILT_IN_WHITE_SCENE], missing: [OWN_COLOURFUL_SCENE, SCENARIO] });
  });
});

describe('the picker for the template of a new scene', () => {
  const params = { header: {}, handleSelectScene: ignoreChoice };

  it('offers only built-in scenes', async () => {
    navigate(ModalRoute.IMPORT_EFFECT, { ...params, isAllDevicesRgb: true });

    await expectTiles({
      offered: [BUILT_IN_COLOURFUL_SCENE, BUILT_IN_WHITE_SCENE],
      missing: [OWN_COLOURFUL_SCENE],
    });
  });

  it('offers an LED shield only colourful scenes', async () => {
    navigate(ModalRoute.IMPORT_EFFECT, { ...params, someDevicesLedShield: true });

    await expectTiles({ offered: [BUILT_IN_COLOURFUL_SCENE], missing: [BUILT_IN_WHITE_SCENE] });
  });
});

it('the picker for scenarios offers no scenes', async () => {
  navigate(ModalRoute.SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

  await expectTiles({ offered: [SCENARIO], missing: [OWN_COLOURFUL_SCENE, BUILT_IN_WHITE_SCENE] });
});

async function expectTiles({ offered, missing }: { offered: string[]; missing: string[] }) {
  for (const name of offered) await expect.element(button(name)).toBeVisible();
  for (const name of missing) await expect.element(button(name)).not.toBeInTheDocument();
}
