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
  const NO_COLOR = 0; // used by Music Sync, for example, for automatic colours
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
  const header = {};
  const ignore = () => {};

  it.each<[string, { open(): void; offered: string[]; missing: string[] }]>([
    [
      'the whites of vintage lamps',
      {
        open: () =>
          navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, {
            header,
            handleSelectColorTemperature: ignore,
            isAllDevicesG95: true,
          }),
        offered: ['Warm', 'Ambient'],
        missing: ['Daylight'],
      },
    ],
    [
      'the whites that all lamps have',
      {
        open: () =>
          navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, { header, handleSelectColorTemperature: ignore }),
        offered: ['Ambient', 'Vibrant'],
        missing: ['Warm', 'Daylight'],
      },
    ],
    [
      'the scenes of the LED shield',
      {
        open: () =>
          navigate(ModalRoute.SELECT_SCENE, {
            header,
            handleSelectScene: ignore,
            someDevicesLedShield: true,
          }),
        offered: ['My colourful scene'],
        missing: ['My white scene', 'Good morning 10 min.'],
      },
    ],
    [
      'the scenes of white lamps',
      {
        open: () => navigate(ModalRoute.SELECT_SCENE, { header, handleSelectScene: ignore }),
        offered: ['My white scene'],
        missing: ['My colourful scene', 'Good morning 10 min.'],
      },
    ],
    [
      'only built-in scenes for a new effect of the LED shield',
      {
        open: () =>
          navigate(ModalRoute.IMPORT_EFFECT, { handleSelectScene: ignore, someDevicesLedShield: true }),
        offered: ['Fireplace'],
        missing: ['My colourful scene', 'Warm White'],
      },
    ],
    [
      'the scenarios of the air purifier',
      {
        open: () => navigate(ModalRoute.SELECT_SCENARIO, { header, handleSelectScenario: ignore }),
        offered: ['Good morning 10 min.'],
        missing: ['My white scene', 'My colourful scene'],
      },
    ],
  ])('offers %s', async (_, { open, offered, missing }) => {
    home.store.dispatch(
      effectActions.setEffects([
        ...home.store.getState().effects.list,
        { id: 290, label: 'My colourful scene', rgb: true, colors: ['#ffffff'], commands: '' },
        { id: 291, label: 'My white scene', cwww: true, colors: ['#ffffff'], commands: '' },
      ]),
    );
    open();

    for (const name of offered) await expect.element(tile(name)).toBeVisible();
    for (const name of missing) await expect.element(tile(name)).not.toBeInTheDocument();
  });
});
