import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { button } from '#/ui/testing/button';
import { ImportEffectScreen } from './ImportEffectScreen';
import { SelectColorTemperatureScreen, SelectScenarioScreen, SelectSceneScreen } from './SelectTileScreens';

// Users choose whites and scenes in pickers, which offer only what all selected lamps can show.

const { SELECT_COLOR_TEMPERATURE, SELECT_SCENE, SELECT_SCENARIO, IMPORT_EFFECT } = ModalRoute;

const OWN_SCENE = 'My colourful scene';
const COLOURFUL_SCENE = 'Fireplace';
const WHITE_SCENE = 'Warm White';
const PURIFIER_SCENARIO = 'Smoking'; // The app stores scenes and scenarios in one list.

// How editors describe the selected lamps.
const VINTAGE_LAMP = { isAllDevicesG95: true };
const ORDINARY_LAMP = { isAllDevicesOther: true };
const COLOUR_LAMP = { isAllDevicesRgb: true };
const LED_SHIELD = { someDevicesLedShield: true }; // can't show white
const DIFFERENT_LAMPS = {};

const ignoreChoice = () => {};

beforeEach(async () => {
  const home = openTestControls();
  const colourful = { rgb: true, rgb_cwww: true, colors: ['#ffffff'] };
  home.store.dispatch(effectActions.addEffect({ id: 290, label: OWN_SCENE, commands: '', ...colourful }));
  await showScreens(home, {
    Home: null,
    [SELECT_COLOR_TEMPERATURE]: <SelectColorTemperatureScreen />,
    [SELECT_SCENE]: <SelectSceneScreen />,
    [SELECT_SCENARIO]: <SelectScenarioScreen />,
    [IMPORT_EFFECT]: <ImportEffectScreen />,
  });
});

it.each([
  ['a vintage lamp the warmest white', { lamps: VINTAGE_LAMP, offered: ['Warm', 'Ambient', 'Vibrant'] }],
  ['any other lamp daylight', { lamps: ORDINARY_LAMP, offered: ['Ambient', 'Vibrant', 'Daylight'] }],
  ['both lamps only shared whites', { lamps: DIFFERENT_LAMPS, offered: ['Ambient', 'Vibrant'] }],
])('the picker for whites offers %s', async (_, { lamps, offered }) => {
  navigate(SELECT_COLOR_TEMPERATURE, { header: {}, handleSelectColorTemperature: ignoreChoice, ...lamps });

  expect(await findTiles(['Warm', 'Ambient', 'Vibrant', 'Daylight'])).toEqual(offered);
});

const findScenes = () => findTiles([OWN_SCENE, COLOURFUL_SCENE, WHITE_SCENE, PURIFIER_SCENARIO]);

it.each([
  [
    'scenes offers an LED shield only colourful scenes',
    { picker: SELECT_SCENE, lamps: LED_SHIELD, offered: [OWN_SCENE, COLOURFUL_SCENE] },
  ],
  [
    'scenes offers only white scenes if one of the lamps can’t show colours',
    { picker: SELECT_SCENE, lamps: DIFFERENT_LAMPS, offered: [WHITE_SCENE] },
  ],
  [
    'the template of a new scene offers a colour lamp all built-in scenes',
    { picker: IMPORT_EFFECT, lamps: COLOUR_LAMP, offered: [COLOURFUL_SCENE, WHITE_SCENE] },
  ],
  [
    'the template of a new scene offers an LED shield only colourful ones',
    { picker: IMPORT_EFFECT, lamps: LED_SHIELD, offered: [COLOURFUL_SCENE] },
  ],
])('the picker for %s', async (_, { picker, lamps, offered }) => {
  navigate(picker, { header: {}, handleSelectScene: ignoreChoice, ...lamps });

  expect(await findScenes()).toEqual(offered);
});

it('the picker for the scenarios of air purifiers offers no scenes for lamps', async () => {
  navigate(SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

  expect(await findScenes()).toEqual([PURIFIER_SCENARIO]);
});

it('the picker for the scenarios of air purifiers shows how long each one takes', async () => {
  navigate(SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

  await expect.element(button('Smoking 10 min.')).toBeVisible();
});

/**
 * Waits for the picker, and returns which of these names it shows. Upper and lower case are treated as equal, because a
 * picker for scenes would show the scenario "Smoking" as "smoking".
 */
async function findTiles(names: string[]) {
  await expect.element(button('close')).toBeVisible();
  return names.filter((name) => page.getByText(name).query());
}
