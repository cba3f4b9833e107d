import type { ReactNode } from 'react';
import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { effectActions } from '#/devices/effects/effectsSlice';
import { button } from '#/ui/testing/button';
import { ImportEffectScreen } from './ImportEffectScreen';
import { SelectColorTemperatureScreen, SelectScenarioScreen, SelectSceneScreen } from './SelectTileScreens';

// Users choose whites and scenes in pickers, which offer only what all selected lamps can show.

// How editors describe the selected lamps.
const VINTAGE_LAMP = { isAllDevicesG95: true };
const ORDINARY_LAMP = { isAllDevicesOther: true };
const COLOUR_LAMP = { isAllDevicesRgb: true };
const LED_SHIELD = { someDevicesLedShield: true }; // can't show white
const DIFFERENT_LAMPS = {};

const OWN_SCENE = 'My colourful scene';
const COLOURFUL_SCENE = 'Fireplace';
const WHITE_SCENE = 'Warm White';
// The app stores scenarios of air purifiers in the same list as scenes. A picker for scenes would show this one as
// "smoking". Only the picker for scenarios translates the name, to "Smoking".
const PURIFIER_SCENARIO = 'smoking';
const SCENES = [OWN_SCENE, COLOURFUL_SCENE, WHITE_SCENE, PURIFIER_SCENARIO];

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
  const colourful = { rgb: true, rgb_cwww: true, colors: ['#ffffff'] };
  home.store.dispatch(effectActions.addEffect({ id: 290, label: OWN_SCENE, commands: '', ...colourful }));
});

const openPicker = (picker: ReactNode, lamps = {}) =>
  showScreens(home, { picker }, { params: { header: {}, ...lamps } });

/** Returns which of these names the open picker shows. */
const findTiles = (names: string[]) => names.filter((name) => page.getByText(name, { exact: true }).query());

it.each([
  ['a vintage lamp the warmest white', { lamps: VINTAGE_LAMP, offered: ['Warm', 'Ambient', 'Vibrant'] }],
  ['any other lamp daylight', { lamps: ORDINARY_LAMP, offered: ['Ambient', 'Vibrant', 'Daylight'] }],
  ['both lamps only shared whites', { lamps: DIFFERENT_LAMPS, offered: ['Ambient', 'Vibrant'] }],
])('the picker for whites offers %s', async (_, { lamps, offered }) => {
  await openPicker(<SelectColorTemperatureScreen />, lamps);

  expect(findTiles(['Warm', 'Ambient', 'Vibrant', 'Daylight'])).toEqual(offered);
});

it.each([
  [
    'scenes offers an LED shield only colourful scenes',
    { picker: <SelectSceneScreen />, lamps: LED_SHIELD, offered: [OWN_SCENE, COLOURFUL_SCENE] },
  ],
  [
    'scenes offers only white scenes if one of the lamps can’t show colours',
    { picker: <SelectSceneScreen />, lamps: DIFFERENT_LAMPS, offered: [WHITE_SCENE] },
  ],
  [
    'the template of a new scene offers a colour lamp all built-in scenes',
    { picker: <ImportEffectScreen />, lamps: COLOUR_LAMP, offered: [COLOURFUL_SCENE, WHITE_SCENE] },
  ],
  [
    'the template of a new scene offers an LED shield only colourful ones',
    { picker: <ImportEffectScreen />, lamps: LED_SHIELD, offered: [COLOURFUL_SCENE] },
  ],
])('the picker for %s', async (_, { picker, lamps, offered }) => {
  await openPicker(picker, lamps);

  expect(findTiles(SCENES)).toEqual(offered);
});

it('the picker for the scenarios of air purifiers offers no scenes for lamps', async () => {
  await openPicker(<SelectScenarioScreen />);

  await expect.element(button('Smoking 10 min.')).toBeVisible(); // The tile also shows how long the scenario takes.
  expect(findTiles(SCENES)).toEqual([]);
});
