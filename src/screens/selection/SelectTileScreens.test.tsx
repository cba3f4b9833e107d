import { beforeEach, expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { effectActions } from '#/devices/effects/effectsSlice';
import type { WhiteFamilies } from '#/devices/products/whiteRanges';
import { ImportEffectScreen } from './ImportEffectScreen';
import { SelectColorTemperatureScreen, SelectScenarioScreen, SelectSceneScreen } from './SelectTileScreens';

// Users choose whites and scenes in pickers, which offer only what all selected lamps can show.

const { SELECT_COLOR_TEMPERATURE, SELECT_SCENE, SELECT_SCENARIO, IMPORT_EFFECT } = ModalRoute;

const OWN_COLOURFUL_SCENE = 'My colourful scene';
const COLOURFUL_SCENE = 'Fireplace';
const WHITE_SCENE = 'Warm White';
const PURIFIER_SCENARIO = 'Good morning 10 min.'; // The app stores scenes and scenarios in one list.

const ignoreChoice = () => {};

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

it.each([
  [
    'whites offers a vintage lamp the warmest white, but no daylight',
    {
      open: () => openWhites({ isAllDevicesG95: true, isAllDevicesOther: false }),
      offered: ['Warm', 'Ambient', 'Vibrant'],
      missing: ['Daylight'],
    },
  ],
  [
    'whites offers any other lamp daylight, but not the warmest white',
    {
      open: () => openWhites({ isAllDevicesG95: false, isAllDevicesOther: true }),
      offered: ['Ambient', 'Vibrant', 'Daylight'],
      missing: ['Warm'],
    },
  ],
  [
    'whites offers both lamps together only the whites that both can show',
    {
      open: () => openWhites({ isAllDevicesG95: false, isAllDevicesOther: false }),
      offered: ['Ambient', 'Vibrant'],
      missing: ['Warm', 'Daylight'],
    },
  ],
  [
    'scenes offers an LED shield only colourful scenes, because it can’t show white',
    {
      open: () => openScenes({ isAllDevicesRgb: false, someDevicesLedShield: true }),
      offered: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE],
      missing: [WHITE_SCENE, PURIFIER_SCENARIO],
    },
  ],
  [
    'scenes offers only white scenes if one of the lamps can’t show colours',
    {
      open: () => openScenes({ isAllDevicesRgb: false, someDevicesLedShield: false }),
      offered: [WHITE_SCENE],
      missing: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE, PURIFIER_SCENARIO],
    },
  ],
  [
    'the template of a new scene offers a colour lamp all built-in scenes, but not the user’s own',
    {
      open: () => openTemplates({ isAllDevicesRgb: true, someDevicesLedShield: false }),
      offered: [COLOURFUL_SCENE, WHITE_SCENE],
      missing: [OWN_COLOURFUL_SCENE],
    },
  ],
  [
    'the template of a new scene offers an LED shield only colourful scenes',
    {
      open: () => openTemplates({ isAllDevicesRgb: false, someDevicesLedShield: true }),
      offered: [COLOURFUL_SCENE],
      missing: [WHITE_SCENE],
    },
  ],
  [
    'the scenarios of air purifiers offers no scenes for lamps',
    { open: openScenarios, offered: [PURIFIER_SCENARIO], missing: [OWN_COLOURFUL_SCENE, WHITE_SCENE] },
  ],
])('the picker for %s', async (_, { open, offered, missing }) => {
  open();

  for (const name of offered) await expect.element(button(name)).toBeVisible();
  for (const name of missing) await expect.element(button(name)).not.toBeInTheDocument();
});

function openWhites(lamps: WhiteFamilies) {
  navigate(SELECT_COLOR_TEMPERATURE, { header: {}, handleSelectColorTemperature: ignoreChoice, ...lamps });
}

interface SceneLamps {
  isAllDevicesRgb: boolean;
  someDevicesLedShield: boolean;
}

function openScenes(lamps: SceneLamps) {
  navigate(SELECT_SCENE, { header: {}, handleSelectScene: ignoreChoice, ...lamps });
}

function openTemplates(lamps: SceneLamps) {
  navigate(IMPORT_EFFECT, { handleSelectScene: ignoreChoice, ...lamps });
}

function openScenarios() {
  navigate(SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });
}
