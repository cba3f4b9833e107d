import { beforeEach, expect, it } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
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

const OWN_SCENE = 'My colourful scene';
const COLOURFUL_SCENE = 'Fireplace';
const WHITE_SCENE = 'Warm White';
const PURIFIER_SCENARIO = 'Smoking'; // The app stores scenes and scenarios in one list.

const ignoreChoice = () => {};

beforeEach(async () => {
  const home = openTestControls();
  const builtInScenes = home.store.getState().effects.list;
  const colourful = { rgb: true, rgb_cwww: true, colors: ['#ffffff'] };
  const ownScene = { id: 290, label: OWN_SCENE, commands: '', ...colourful };
  home.store.dispatch(effectActions.setEffects([...builtInScenes, ownScene]));
  await showScreens(home, {
    Home: null,
    [SELECT_COLOR_TEMPERATURE]: <SelectColorTemperatureScreen />,
    [SELECT_SCENE]: <SelectSceneScreen />,
    [SELECT_SCENARIO]: <SelectScenarioScreen />,
    [IMPORT_EFFECT]: <ImportEffectScreen />,
  });
});

const { G95: VINTAGE_LAMP, E27: OTHER_LAMP } = ProductIds;

it.each([
  ['a vintage lamp the warmest white', { lamps: [VINTAGE_LAMP], offered: ['Warm', 'Ambient', 'Vibrant'] }],
  ['any other lamp daylight', { lamps: [OTHER_LAMP], offered: ['Ambient', 'Vibrant', 'Daylight'] }],
  ['both lamps only shared whites', { lamps: [VINTAGE_LAMP, OTHER_LAMP], offered: ['Ambient', 'Vibrant'] }],
])('the picker for whites offers %s', async (_, { lamps, offered }) => {
  navigate(SELECT_COLOR_TEMPERATURE, {
    header: {},
    handleSelectColorTemperature: ignoreChoice,
    ...getWhiteFamilies(lamps),
  });

  await expect.poll(() => findTiles(['Warm', 'Ambient', 'Vibrant', 'Daylight'])).toEqual(offered);
});

// How editors describe the lamps that will play a scene.
const COLOUR_LAMP = { isAllDevicesRgb: true, someDevicesLedShield: false };
const LED_SHIELD = { isAllDevicesRgb: false, someDevicesLedShield: true }; // can't show white
const COLOUR_AND_WHITE_LAMP = { isAllDevicesRgb: false, someDevicesLedShield: false };

const findScenes = () => findTiles([OWN_SCENE, COLOURFUL_SCENE, WHITE_SCENE, PURIFIER_SCENARIO]);

it('the picker for scenes offers an LED shield only colourful scenes', async () => {
  navigate(SELECT_SCENE, { header: {}, handleSelectScene: ignoreChoice, ...LED_SHIELD });

  await expect.poll(findScenes).toEqual([OWN_SCENE, COLOURFUL_SCENE]);
});

it('the picker for scenes offers only white scenes if one of the lamps can’t show colours', async () => {
  navigate(SELECT_SCENE, { header: {}, handleSelectScene: ignoreChoice, ...COLOUR_AND_WHITE_LAMP });

  await expect.poll(findScenes).toEqual([WHITE_SCENE]);
});

it('the picker for the template of a new scene offers a colour lamp all built-in scenes', async () => {
  navigate(IMPORT_EFFECT, { handleSelectScene: ignoreChoice, ...COLOUR_LAMP });

  await expect.poll(findScenes).toEqual([COLOURFUL_SCENE, WHITE_SCENE]);
});

it('the picker for the template of a new scene offers an LED shield only colourful ones', async () => {
  navigate(IMPORT_EFFECT, { handleSelectScene: ignoreChoice, ...LED_SHIELD });

  await expect.poll(findScenes).toEqual([COLOURFUL_SCENE]);
});

it('the picker for the scenarios of air purifiers offers no scenes for lamps', async () => {
  navigate(SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

  await expect.poll(findScenes).toEqual([PURIFIER_SCENARIO]);
});

it('the picker for the scenarios of air purifiers shows how long each one takes', async () => {
  navigate(SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

  await expect.element(button('Smoking 10 min.')).toBeVisible();
});

/** Returns those of the tiles that the open picker shows. Scenarios may be in lower case, or end with a duration. */
const findTiles = (names: string[]) => names.filter((name) => button(new RegExp(`^${name}`, 'i')).query());
