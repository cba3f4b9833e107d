import { type ReactElement, useState } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { NamedColor } from '#/core/appConfig/AppConfig';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { registerScreens } from '#/core/navigation/screenNames';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { openTestControls } from '../testing/openTestControls';
import { ColorTile } from './ColorTile';
import { SceneTile } from './SceneTile';
import { TemperatureTile } from './TemperatureTile';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

let home: ReturnType<typeof openTestControls>;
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
  home.show(<RedAndBlue />);
  await expect.element(tile('Red')).toBeVisible();
  const side = tile('Red').element().clientHeight;
  const getNameHeight = (name: string) => side - tile(name).element().children[0]!.clientHeight;
  expect(getNameHeight('Red')).toBe(52);

  await tile('Red').click();
  await expect.poll(() => getNameHeight('Red')).toBe(0);

  await tile('Blue').click();
  await expect.poll(() => getNameHeight('Blue')).toBe(0);
  await expect.poll(() => getNameHeight('Red')).toBe(52);
});

describe('the tile of a scene', () => {
  it('shows its colours at equal distances', async () => {
    home.show(<SceneTile scene={createSunset('#FF0000', '#00FF00', '#0000FF')} onPress={() => {}} />);
    await expect.element(tile('Sunset')).toBeVisible();
    const colors = [...document.querySelectorAll('stop')].map((stop) => ({
      color: stop.getAttribute('stop-color'),
      place: Number(stop.getAttribute('offset')),
    }));
    expect(colors).toEqual([
      { color: '#FF0000', place: 0 },
      { color: '#00FF00', place: 0.5 },
      { color: '#0000FF', place: 1 },
    ]);
  });

  it('has a button for editing only while the scene is active', async () => {
    registerScreens({ ModalEditEffect: true });
    const onPress = vi.fn();
    const sunset = { scene: createSunset('#FF0000'), onPress, localDeviceId: 'lamp', editable: true };
    const editButton = page.getByRole('button', { name: 'edit Sunset' });

    home.show(<SceneTile {...sunset} isActive={false} />);
    await expect.element(tile('Sunset')).toBeVisible();
    await expect.element(editButton).not.toBeInTheDocument();

    home.show(<SceneTile {...sunset} isActive />);
    await editButton.click();
    expect(navigate).toHaveBeenCalledExactlyOnceWith('ModalEditEffect', {
      effectId: 300,
      localDeviceId: 'lamp',
    });
    expect(onPress).not.toHaveBeenCalled();
  });
});

describe('pressing a scene', () => {
  const silentScene = createSunset('#FF0000');
  const sceneWithSound = { ...silentScene, sound: natureSounds[0] };
  /** What the player of sounds did. */
  let played: string[];
  beforeEach(() => {
    played = [];
    vi.spyOn(natureSoundPlayer, 'startPlayback').mockImplementation(async () => void played.push('start'));
    vi.spyOn(natureSoundPlayer, 'pausePlayback').mockImplementation(async () => void played.push('pause'));
    return () => vi.restoreAllMocks();
  });

  async function press(scene: Effect, { isActive }: { isActive: boolean }): Promise<void> {
    const onPress = vi.fn();
    home.show(<SceneTile editable scene={scene} isActive={isActive} onPress={onPress} />);
    await userEvent.click(tile('Sunset'));
    expect(onPress).toHaveBeenCalledOnce();
    await new Promise((resolve) => setTimeout(resolve));
  }

  describe('if sounds start automatically', () => {
    beforeEach(() => void home.store.dispatch(effectActions.setAutoPlayState(true)));

    it('starts its sound', async () => {
      await press(sceneWithSound, { isActive: false });
      await expect.poll(() => played).toEqual(['start']);
    });

    it('doesn’t start its sound again if the scene is already active', async () => {
      await press(sceneWithSound, { isActive: true });
      expect(played).toEqual([]);
    });

    it('without a sound pauses the current one', async () => {
      await press(silentScene, { isActive: false });
      await expect.poll(() => played).toEqual(['pause']);
    });
  });

  describe('if sounds don’t start automatically', () => {
    beforeEach(() => void home.store.dispatch(effectActions.setAutoPlayState(false)));

    it('doesn’t start its sound', async () => {
      await press(sceneWithSound, { isActive: false });
      expect(played).toEqual([]);
    });

    it('doesn’t pause the current sound if the scene is already active', async () => {
      await press(silentScene, { isActive: true });
      expect(played).toEqual([]);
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
