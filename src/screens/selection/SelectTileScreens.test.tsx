import { beforeEach, expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { ImportEffectScreen } from './ImportEffectScreen';
import { SelectColorTemperatureScreen, SelectScenarioScreen, SelectSceneScreen } from './SelectTileScreens';

// Users choose whites and scenes in pickers, which offer only what all selected lamps can show.

const { SELECT_COLOR_TEMPERATURE, SELECT_SCENE, SELECT_SCENARIO, IMPORT_EFFECT } = ModalRoute;

const OWN_COLOURFUL_SCENE = 'My colourful scene';
const COLOURFUL_SCENE = 'Fireplace';
const WHITE_SCENE = 'Warm White';
const PURIFIER_SCENARIO = 'Good morning 10 min.'; // The app stores scenes and scenarios in one list.

const ignoreChoice = () => {};

// How editors describe the selected lamps to the pickers.
const VINTAGE_LAMP = { isAllDevicesG95: true, isAllDevicesOther: false };
const OTHER_LAMP = { isAllDevicesG95: false, isAllDevicesOther: true };
const VINTAGE_AND_OTHER_LAMP = { isAllDevicesG95: false, isAllDevicesOther: false };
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

it.each([
  [
    'whites offers a vintage lamp the warmest white, but no daylight',
    {
      picker: SELECT_COLOR_TEMPERATURE,
      lamps: VINTAGE_LAMP,
      offered: ['Warm', 'Ambient', 'Vibrant'],
      missing: ['Daylight'],
    },
  ],
  [
    'whites offers any other lamp daylight, but not the warmest white',
    {
      picker: SELECT_COLOR_TEMPERATURE,
      lamps: OTHER_LAMP,
      offered: ['Ambient', 'Vibrant', 'Daylight'],
      missing: ['Warm'],
    },
  ],
  [
    'whites offers both lamps together only the whites that both can show',
    {
      picker: SELECT_COLOR_TEMPERATURE,
      lamps: VINTAGE_AND_OTHER_LAMP,
      offered: ['Ambient', 'Vibrant'],
      missing: ['Warm', 'Daylight'],
    },
  ],
  [
    'scenes offers an LED shield only colourful scenes, because it can’t show white',
    {
      picker: SELECT_SCENE,
      lamps: LED_SHIELD,
      offered: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE],
      missing: [WHITE_SCENE, PURIFIER_SCENARIO],
    },
  ],
  [
    'scenes offers only white scenes if one of the lamps can’t show colours',
    {
      picker: SELECT_SCENE,
      lamps: COLOUR_AND_WHITE_LAMP,
      offered: [WHITE_SCENE],
      missing: [OWN_COLOURFUL_SCENE, COLOURFUL_SCENE, PURIFIER_SCENARIO],
    },
  ],
  [
    'the template of a new scene offers a colour lamp all built-in scenes, but not the user’s own',
    {
      picker: IMPORT_EFFECT,
      lamps: COLOUR_LAMP,
      offered: [COLOURFUL_SCENE, WHITE_SCENE],
      missing: [OWN_COLOURFUL_SCENE],
    },
  ],
  [
    'the template of a new scene offers an LED shield only colourful scenes',
    { picker: IMPORT_EFFECT, lamps: LED_SHIELD, offered: [COLOURFUL_SCENE], missing: [WHITE_SCENE] },
  ],
  [
    'the scenarios of air purifiers offers no scenes for lamps',
    {
      picker: SELECT_SCENARIO,
      lamps: {},
      offered: [PURIFIER_SCENARIO],
      missing: [OWN_COLOURFUL_SCENE, WHITE_SCENE],
    },
  ],
])('the picker for %s', async (_, { picker, lamps, offered, missing }) => {
  const handlers = {
    handleSelectColorTemperature: ignoreChoice,
    handleSelectScene: ignoreChoice,
    handleSelectScenario: ignoreChoice,
  };
  navigate(picker, { header: {}, ...handlers, ...lamps });

  for (const name of offered) await expect.element(button(name)).toBeVisible();
  for (const name of missing) await expect.element(button(name)).not.toBeInTheDocument();
});
