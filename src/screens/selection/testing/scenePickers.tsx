import { expect } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { getWhiteFamilies } from '#/devices/products/whiteRanges';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { ImportEffectScreen } from '../ImportEffectScreen';
import { SelectColorTemperatureScreen, SelectScenarioScreen, SelectSceneScreen } from '../SelectTileScreens';

/** Starts an app with the built-in scenes and scenarios, and a colourful scene that the user has created. */
export async function startAppWithOwnScene(name: string): Promise<void> {
  const home = openTestControls();
  const builtInScenes = home.store.getState().effects.list;
  const colourful = { rgb: true, rgb_cwww: true };
  const ownScene = { id: 290, label: name, ...colourful, colors: ['#ffffff'], commands: '' };
  home.store.dispatch(effectActions.setEffects([...builtInScenes, ownScene]));
  await showScreens(home, {
    Home: EmptyScreen,
    [ModalRoute.SELECT_COLOR_TEMPERATURE]: SelectColorTemperatureScreen,
    [ModalRoute.SELECT_SCENE]: SelectSceneScreen,
    [ModalRoute.SELECT_SCENARIO]: SelectScenarioScreen,
    [ModalRoute.IMPORT_EFFECT]: ImportEffectScreen,
  });
}

const ignoreChoice = () => {};

/** How the pickers for scenes are told which lamps will play the scene. */
const lampParams = {
  'a colour lamp': { isAllDevicesRgb: true, someDevicesLedShield: false },
  'an LED shield': { isAllDevicesRgb: false, someDevicesLedShield: true },
  'a colour lamp and a white lamp': { isAllDevicesRgb: false, someDevicesLedShield: false },
};
type Lamps = keyof typeof lampParams;

/** Opens the picker for whites. */
export function chooseWhiteFor(...productIds: string[]): void {
  const params = { header: {}, handleSelectColorTemperature: ignoreChoice };
  navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, { ...params, ...getWhiteFamilies(productIds) });
}

/** Opens the picker for scenes. */
export const chooseSceneFor = (lamps: Lamps): void =>
  navigate(ModalRoute.SELECT_SCENE, { header: {}, handleSelectScene: ignoreChoice, ...lampParams[lamps] });

/** Opens the picker for the scene from which the user creates a new one. */
export const chooseTemplateFor = (lamps: Lamps): void =>
  navigate(ModalRoute.IMPORT_EFFECT, { handleSelectScene: ignoreChoice, ...lampParams[lamps] });

/** Opens the picker for the scenarios of air purifiers. */
export const chooseScenario = (): void =>
  navigate(ModalRoute.SELECT_SCENARIO, { header: {}, handleSelectScenario: ignoreChoice });

/** Expects that the open picker has the first tiles, and doesn't have the others. */
export async function expectTiles({ offered, missing }: { offered: string[]; missing: string[] }) {
  for (const name of offered) await expect.element(button(name)).toBeVisible();
  for (const name of missing) await expect.element(button(name)).not.toBeInTheDocument();
}
