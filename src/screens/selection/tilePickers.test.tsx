import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { ImportEffectScreen } from './ImportEffectScreen';
import {
  SelectColorScreen,
  SelectColorTemperatureScreen,
  SelectScenarioScreen,
  SelectSceneScreen,
} from './SelectTileScreens';

const tile = (name: string) => page.getByRole('button', { name, exact: true });
const openRoute = () => navigationRef.getCurrentRoute()?.name;
/** A form that opens the pickers. */
const FORM = ModalRoute.ADD_ROUTINE;

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.show(
    <TestScreens
      screens={{
        Home: () => null,
        [FORM]: () => null,
        [ModalRoute.SELECT_COLOR]: SelectColorScreen,
        [ModalRoute.SELECT_COLOR_TEMPERATURE]: SelectColorTemperatureScreen,
        [ModalRoute.SELECT_SCENE]: SelectSceneScreen,
        [ModalRoute.SELECT_SCENARIO]: SelectScenarioScreen,
        [ModalRoute.IMPORT_EFFECT]: ImportEffectScreen,
      }}
    />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

describe('the colour picker', () => {
  const BLUE = 311;
  const NO_COLOR = 0;
  const handleSelectColor = vi.fn();
  const selectButton = page.getByRole('button', { name: 'Select', exact: true });

  beforeEach(() => {
    handleSelectColor.mockClear();
    navigate(FORM);
    navigate(ModalRoute.SELECT_COLOR, { header: {}, selectedColor: NO_COLOR, handleSelectColor });
  });

  it('can’t be confirmed before a colour is selected', async () => {
    await expect.element(selectButton).toBeDisabled();
  });

  it('returns nothing if it is closed without a confirmation', async () => {
    await userEvent.click(tile('Gold'));
    await userEvent.click(page.getByRole('button', { name: 'close' }));

    await expect.poll(openRoute).toBe(FORM);
    expect(handleSelectColor).not.toHaveBeenCalled();
  });

  it('returns the colour once and closes only itself, even after a double click', async () => {
    await userEvent.click(tile('Blue'));
    await expect.element(selectButton).toBeEnabled();
    const button = selectButton.element() as HTMLElement;

    button.click();
    button.click();

    await expect.poll(openRoute).toBe(FORM);
    expect(handleSelectColor).toHaveBeenCalledExactlyOnceWith(BLUE);
  });
});

describe('a tile picker', () => {
  // The parameters that tell a picker for which lamps it is.
  const forVintageLamps = { isAllDevicesG95: true };
  const forLedShield = { someDevicesLedShield: true };
  const forSeveralKinds = {}; // the default, if no parameter says more

  const BUILT_IN_COLOURFUL_SCENE = 'Fireplace';
  const BUILT_IN_WHITE_SCENE = 'Warm White';
  const SCENARIO_FOR_PURIFIERS = 'Good morning 10 min.';

  const common = {
    header: {},
    handleSelectColorTemperature() {},
    handleSelectScene() {},
    handleSelectScenario() {},
  };

  beforeEach(() => {
    const colourful = { id: 290, label: 'My colourful scene', rgb: true };
    const white = { id: 291, label: 'My white scene', cwww: true };
    home.store.dispatch(
      effectActions.setEffects([
        ...home.store.getState().effects.list, // the built-in ones
        { ...colourful, colors: ['#ffffff'], commands: '' },
        { ...white, colors: ['#ffffff'], commands: '' },
      ]),
    );
  });

  it('offers vintage lamps their own whites', async () => {
    navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, { ...common, ...forVintageLamps });

    await expectTiles({ offered: ['Warm', 'Ambient'], missing: ['Daylight'] });
  });

  it('offers lamps of several kinds only the whites that they have in common', async () => {
    navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, { ...common, ...forSeveralKinds });

    await expectTiles({ offered: ['Ambient', 'Vibrant'], missing: ['Warm', 'Daylight'] });
  });

  it('offers an LED shield only colourful scenes', async () => {
    navigate(ModalRoute.SELECT_SCENE, { ...common, ...forLedShield });

    await expectTiles({
      offered: ['My colourful scene'],
      missing: ['My white scene', SCENARIO_FOR_PURIFIERS],
    });
  });

  it('offers lamps of several kinds only white scenes, which all of them can show', async () => {
    navigate(ModalRoute.SELECT_SCENE, { ...common, ...forSeveralKinds });

    await expectTiles({
      offered: ['My white scene'],
      missing: ['My colourful scene', SCENARIO_FOR_PURIFIERS],
    });
  });

  it('offers only built-in scenes as the start of a new effect for an LED shield', async () => {
    navigate(ModalRoute.IMPORT_EFFECT, { ...common, ...forLedShield });

    await expectTiles({
      offered: [BUILT_IN_COLOURFUL_SCENE],
      missing: ['My colourful scene', BUILT_IN_WHITE_SCENE],
    });
  });

  it('offers an air purifier only scenarios', async () => {
    navigate(ModalRoute.SELECT_SCENARIO, common);

    await expectTiles({
      offered: [SCENARIO_FOR_PURIFIERS],
      missing: ['My white scene', 'My colourful scene'],
    });
  });

  async function expectTiles({ offered, missing }: { offered: string[]; missing: string[] }) {
    for (const name of offered) await expect.element(tile(name)).toBeVisible();
    for (const name of missing) await expect.element(tile(name)).not.toBeInTheDocument();
  }
});
