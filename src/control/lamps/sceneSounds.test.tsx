import { afterEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { natureSounds } from '#/core/appConfig/natureSounds';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { openTestControls } from '../testing/openTestControls';
import { SceneTile } from './SceneTile';

// A scene can have a sound, which the phone plays. In the settings, users choose whether sounds start automatically.

const silentScene: Effect = { id: 300, label: 'Sunset', colors: ['#FF0000'], commands: '' };
const sceneWithSound: Effect = { ...silentScene, sound: natureSounds[0] };

afterEach(() => {
  vi.restoreAllMocks();
});

interface PressedScene {
  isAutomatic: boolean;
  scene: Effect;
  isActive: boolean;
  /** What the player of sounds does. */
  played: string[];
}

it.each<[string, PressedScene]>([
  ['starts its sound', { isAutomatic: true, scene: sceneWithSound, isActive: false, played: ['start'] }],
  [
    'doesn’t start its sound again if it is already active',
    { isAutomatic: true, scene: sceneWithSound, isActive: true, played: [] },
  ],
  [
    'pauses the current sound if it has none',
    { isAutomatic: true, scene: silentScene, isActive: false, played: ['pause'] },
  ],
  [
    'doesn’t start its sound if sounds don’t start automatically',
    { isAutomatic: false, scene: sceneWithSound, isActive: false, played: [] },
  ],
  [
    'pauses the current sound if it has none, even if sounds don’t start automatically',
    { isAutomatic: false, scene: silentScene, isActive: false, played: ['pause'] },
  ],
  [
    'doesn’t pause the current sound if it is already active, and sounds don’t start automatically',
    { isAutomatic: false, scene: silentScene, isActive: true, played: [] },
  ],
])('a scene that is pressed %s', async (_, { isAutomatic, scene, isActive, played }) => {
  const calls: string[] = [];
  vi.spyOn(natureSoundPlayer, 'startPlayback').mockImplementation(async () => void calls.push('start'));
  vi.spyOn(natureSoundPlayer, 'pausePlayback').mockImplementation(async () => void calls.push('pause'));
  const onPress = vi.fn();
  const home = openTestControls();
  home.store.dispatch(effectActions.setAutoPlayState(isAutomatic));
  home.show(<SceneTile editable scene={scene} isActive={isActive} onPress={onPress} />);

  await page.getByRole('button', { name: 'Sunset', exact: true }).click();
  expect(onPress).toHaveBeenCalledOnce();
  // The tile calls the player only after `onPress` has resolved.
  await new Promise((resolve) => setTimeout(resolve));

  expect(calls).toEqual(played);
});
