/*
 * Checks which tiles the pickers offer for given lamps, and how the colour picker returns its
 * result. Before each test, a fresh store gets two scenes of the user, and the screens are shown
 * with empty ones below the pickers. The tests for the colour picker open an editor first and
 * watch where closing leads. The others open a picker directly and only compare its tiles.
 */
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

// Editors open these pickers, such as the editor of a routine for the colour of its lamps. A picker offers tiles, and returns
// the selected one to the editor.

/** How editors describe the lamps for which a tile is selected. */
const lamps = {
  vintage: { isAllDevicesG95: true },
  vintageAndOthers: { isAllDevicesG95: false, isAllDevicesOther: false }, // not all are vintage, and not all are others
  ledShield: { someDevicesLedShield: true },
  someWithoutColours: { isAllDevicesRgb: false },
};

/** Lamps play scenes, and air purifiers play scenarios. The app stores both in one list. */
const SCENARIO_FOR_PURIFIERS = 'Good morning 10 min.';

/**
 * `exact` matters because some names contain others: "Warm" would also match "Warm White".
 */
const tile = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * A function, so that `expect.poll` reads the current route again on each try.
 */
const openRoute = () => navigationRef.getCurrentRoute()?.name;
const EDITOR = ModalRoute.ADD_ROUTINE;

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  // The scenes are in the store before the screens are shown, so the pickers have them from the
  // start.
  addOwnScenes();
  home.show(
    <TestScreens
      screens={{
        Home: () => null, // opens if a picker also closes the editor by mistake
        [EDITOR]: () => null,
        [ModalRoute.SELECT_COLOR]: SelectColorScreen,
        [ModalRoute.SELECT_COLOR_TEMPERATURE]: SelectColorTemperatureScreen,
        [ModalRoute.SELECT_SCENE]: SelectSceneScreen,
        [ModalRoute.SELECT_SCENARIO]: SelectScenarioScreen,
        [ModalRoute.IMPORT_EFFECT]: ImportEffectScreen,
      }}
    />,
  );
  // `navigate` needs a navigation that is ready, and this happens only some time after rendering.
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

describe('the colour picker', () => {
  // The ids of colours.
  const BLUE = 311;
  // Belongs to no colour, so the picker opens without a selected tile.
  const NO_COLOR = 0;

  const handleSelectColor = vi.fn();
  const selectButton = page.getByRole('button', { name: 'Select', exact: true });

  beforeEach(() => {
    // All tests of this group share the mock. Calls from an earlier test would otherwise be
    // counted in the next one.
    handleSelectColor.mockClear();
    // The editor has to be opened first, so that it lies between the home screen and the picker.
    // Going back once then leads to the editor, and going back twice to the home screen.
    navigate(EDITOR);
    navigate(ModalRoute.SELECT_COLOR, { header: {}, selectedColor: NO_COLOR, handleSelectColor });
  });

  it('can’t be confirmed before a colour is selected', async () => {
    await expect.element(selectButton).toBeDisabled();
  });

  it('returns nothing if it is closed without a confirmation', async () => {
    await userEvent.click(tile('Gold'));
    await userEvent.click(page.getByRole('button', { name: 'close' }));

    // Closing takes a moment. The callback is checked only afterwards, so that a call made while
    // closing would be noticed too.
    await expect.poll(openRoute).toBe(EDITOR);
    expect(handleSelectColor).not.toHaveBeenCalled();
  });

  it('returns the colour once and closes only itself, even after a double click', async () => {
    await userEvent.click(tile('Blue'));
    // The button is enabled only after the picker has rendered again with the chosen colour. A
    // native click on a disabled button would do nothing.
    await expect.element(selectButton).toBeEnabled();
    const button = selectButton.element() as HTMLElement;

    // Native clicks follow each other at once, while `userEvent` would wait for the button before
    // each click. The second one thus arrives before the picker can be gone.
    button.click();
    button.click();

    await expect.poll(openRoute).toBe(EDITOR);
    expect(handleSelectColor).toHaveBeenCalledExactlyOnceWith(BLUE);
  });
});

describe('the picker for whites', () => {
  it('offers vintage lamps the warmest white, but no daylight', async () => {
    // The flag says that all lamps are vintage, so the picker can offer a white that other lamps
    // don't have.
    openPicker(ModalRoute.SELECT_COLOR_TEMPERATURE, lamps.vintage);

    await expectTiles({ offered: ['Warm', 'Ambient'], missing: ['Daylight'] });
  });

  it('offers vintage and other lamps together only the whites that all of them can show', async () => {
    openPicker(ModalRoute.SELECT_COLOR_TEMPERATURE, lamps.vintageAndOthers);

    // Only vintage lamps can show "Warm", and only other lamps "Daylight".
    await expectTiles({ offered: ['Ambient', 'Vibrant'], missing: ['Warm', 'Daylight'] });
  });
});

describe('the picker for scenes', () => {
  it('offers an LED shield only colourful scenes', async () => {
    // For an LED shield, a scene needs the flag `rgb`. The white scene only has `cwww` and is left
    // out, as is the scenario, although it is in the same list.
    openPicker(ModalRoute.SELECT_SCENE, lamps.ledShield);

    await expectTiles({
      offered: ['My colourful scene'],
      missing: ['My white scene', SCENARIO_FOR_PURIFIERS],
    });
  });

  it('offers only white scenes if some of the lamps can’t show colours', async () => {
    // One lamp without colours is enough to rule out colourful scenes for all the selected lamps.
    openPicker(ModalRoute.SELECT_SCENE, lamps.someWithoutColours);

    await expectTiles({
      offered: ['My white scene'],
      missing: ['My colourful scene', SCENARIO_FOR_PURIFIERS],
    });
  });
});

describe('the picker for the template of a new scene', () => {
  it('offers an LED shield only the colourful scenes that come with the app', async () => {
    openPicker(ModalRoute.IMPORT_EFFECT, lamps.ledShield);

    // The user's own scene is colourful too, but is missing because it didn't come with the app.
    await expectTiles({
      offered: ['Fireplace'],
      missing: ['My colourful scene', 'Warm White'], // "Warm White" comes with the app, but isn't colourful
    });
  });
});

describe('the picker for scenarios', () => {
  it('offers only the scenarios of air purifiers', async () => {
    // No lamps are passed, as the choice of scenarios doesn't depend on them here.
    openPicker(ModalRoute.SELECT_SCENARIO);

    await expectTiles({
      offered: [SCENARIO_FOR_PURIFIERS],
      missing: ['My white scene', 'My colourful scene'],
    });
  });
});

function addOwnScenes() {
  // The flags `rgb` and `cwww` decide which picker offers a scene. The labels are only there for
  // the tests to find the tiles.
  const colourful = { id: 290, label: 'My colourful scene', rgb: true };
  const white = { id: 291, label: 'My white scene', cwww: true };
  // The built-in effects are passed along with the new ones, because the tests also look for some
  // of them, such as "Fireplace".
  home.store.dispatch(
    effectActions.setEffects([
      ...home.store.getState().effects.list, // the built-in ones
      { ...colourful, colors: ['#ffffff'], commands: '' },
      { ...white, colors: ['#ffffff'], commands: '' },
    ]),
  );
}

/** Opens a picker whose result doesn't matter. */
function openPicker(
  route:
    | typeof ModalRoute.SELECT_COLOR_TEMPERATURE
    | typeof ModalRoute.SELECT_SCENE
    | typeof ModalRoute.SELECT_SCENARIO
    | typeof ModalRoute.IMPORT_EFFECT,
  selectedLamps: Record<string, boolean> = {},
) {
  const ignoreResult = () => {};
  // Passes a callback for each of these pickers, so that one call fits all four routes. The lamps
  // come last and add their flags.
  navigate(route, {
    header: {},
    handleSelectColorTemperature: ignoreResult,
    handleSelectScene: ignoreResult,
    handleSelectScenario: ignoreResult,
    ...selectedLamps,
  });
}

async function expectTiles({ offered, missing }: { offered: string[]; missing: string[] }) {
  // Waits for the offered tiles first. While the picker is still opening, the missing ones would
  // be absent in any case, and the second check would prove nothing.
  for (const name of offered) await expect.element(tile(name)).toBeVisible();
  for (const name of missing) await expect.element(tile(name)).not.toBeInTheDocument();
}
