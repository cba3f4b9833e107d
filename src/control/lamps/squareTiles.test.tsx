import { type ReactElement, useState } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { NamedColor } from '#/core/appConfig/AppConfig';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { navigationRef } from '#/core/navigation/navigation';
import { registerScreens } from '#/core/navigation/screenNames';
import type { Effect } from '#/devices/effects/effect';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { getOpenScreen, showScreens } from '../testing/showScreens';
import { ColorTile } from './ColorTile';
import { SceneTile } from './SceneTile';
import { TemperatureTile } from './TemperatureTile';

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

const WHITE = 'rgb(255, 255, 255)';
const BLACK = 'rgb(0, 0, 0)';
const tile = (name: string) => page.getByRole('button', { name, exact: true });
const createSunset = (...colors: string[]): Effect => ({ id: 300, label: 'Sunset', colors, commands: '' });

describe('the name on an active tile', () => {
  const colorTile = (name: string) => <ColorTile isActive color={findColor(name)} onPress={() => {}} />;
  const whiteTile = (kelvin: number) => (
    <TemperatureTile isActive temperature={findWhite(kelvin)} onPress={() => {}} />
  );
  const sceneTile = (...colors: string[]) => (
    <SceneTile isActive scene={createSunset(...colors)} onPress={() => {}} />
  );

  it.each<[string, { tile: ReactElement; name: string; textColor: string }]>([
    ['white on a dark colour', { tile: colorTile('Red'), name: 'Red', textColor: WHITE }],
    ['black on a light colour', { tile: colorTile('Yellow'), name: 'Yellow', textColor: BLACK }],
    ['white on a warm white', { tile: whiteTile(2000), name: 'Warm', textColor: WHITE }],
    ['black on a cold white', { tile: whiteTile(6500), name: 'Daylight', textColor: BLACK }],
    [
      'white on a scene with dark colours',
      { tile: sceneTile('#000000', '#FF0000'), name: 'Sunset', textColor: WHITE },
    ],
    [
      'black on a scene with light colours',
      { tile: sceneTile('#FFFFFF', '#FFFF00'), name: 'Sunset', textColor: BLACK },
    ],
    ['black on a scene without colours', { tile: sceneTile(), name: 'Sunset', textColor: BLACK }],
  ])('is %s', async (_, { tile, name, textColor }) => {
    home.show(tile);
    const text = page.getByText(name, { exact: true });
    await expect.element(text).toBeVisible();
    expect(getComputedStyle(text.element()).color).toBe(textColor);
  });
});

it('the chosen colour fills its tile, and the previous one makes room for its name again', async () => {
  const BAND_WITH_NAME = 52;
  home.show(<RedAndBlue />);
  await expect.element(tile('Red')).toBeVisible();
  expect(getHeightBelowColor('Red')).toBe(BAND_WITH_NAME);

  await tile('Red').click();
  await expect.poll(() => getHeightBelowColor('Red')).toBe(0);

  await tile('Blue').click();
  await expect.poll(() => getHeightBelowColor('Blue')).toBe(0);
  await expect.poll(() => getHeightBelowColor('Red')).toBe(BAND_WITH_NAME);
});

describe('the tile of a scene', () => {
  it('shows its colours at equal distances', async () => {
    home.show(<SceneTile scene={createSunset('#FF0000', '#00FF00', '#0000FF')} onPress={() => {}} />);
    await expect.element(tile('Sunset')).toBeVisible();
    expect(getGradient()).toEqual([
      { color: '#FF0000', place: 0 },
      { color: '#00FF00', place: 0.5 },
      { color: '#0000FF', place: 1 },
    ]);
  });

  describe('that can be edited', () => {
    const editButton = page.getByRole('button', { name: 'edit Sunset' });
    const onPress = vi.fn();
    const sunset = { scene: createSunset('#FF0000'), localDeviceId: 'lamp', editable: true, onPress };
    beforeEach(() => {
      onPress.mockReset();
      registerScreens({ ModalEditEffect: true }); // Without this screen, there is no button for it.
    });

    it('has no button for that until the scene is active', async () => {
      home.show(<SceneTile {...sunset} isActive={false} />);
      await expect.element(tile('Sunset')).toBeVisible();
      await expect.element(editButton).not.toBeInTheDocument();
    });

    it('opens the editor with a button, which doesn’t press the tile', async () => {
      await showScreens(home, {
        Home: <SceneTile {...sunset} isActive />,
        ModalEditEffect: null,
      });

      await editButton.click();

      await expect.poll(getOpenScreen).toBe('ModalEditEffect');
      expect(navigationRef.getCurrentRoute()?.params).toEqual({ effectId: 300, localDeviceId: 'lamp' });
      expect(onPress).not.toHaveBeenCalled();
    });
  });
});

function RedAndBlue() {
  const [chosen, setChosen] = useState<NamedColor>();
  return ['Red', 'Blue'].map((name) => (
    <ColorTile key={name} color={findColor(name)} isActive={chosen === findColor(name)} onPress={setChosen} />
  ));
}

function findColor(name: string): NamedColor {
  return customColors.find(({ label }) => label.en === name)!;
}

function findWhite(kelvin: number) {
  return customTemperatures.find((white) => white.kelvin === kelvin)!;
}

/** Returns how much of a tile's height is left below its colour, in pixels. */
function getHeightBelowColor(name: string): number {
  const element = tile(name).element();
  const [color] = element.children;
  return element.clientHeight - color!.clientHeight;
}

/** Returns the colours of the tile on the page, and their places from its left edge (0) to its right edge (1). */
function getGradient() {
  return [...document.querySelectorAll('stop')].map((stop) => ({
    color: stop.getAttribute('stop-color'),
    place: Number(stop.getAttribute('offset')),
  }));
}
