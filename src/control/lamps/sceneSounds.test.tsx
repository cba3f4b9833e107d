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

afterEach(() => void vi.restoreAllMocks());

interface PressedScene {
  scene: Effect;
  isActive?: boolean;
  /** Whether the sounds of scenes start automatically. */
  automatic: boolean;
  /** What the player of sounds does. */
  played: string[];
}

it.each<[string, PressedScene]>([
  ['starts its sound', { scene: sceneWithSound, automatic: true, played: ['start'] }],
  [
    'doesn’t start its sound again if the scene is already active',
    { scene: sceneWithSound, isActive: true, automatic: true, played: [] },
  ],
  [
    'doesn’t start its sound if sounds don’t start automatically',
    { scene: sceneWithSound, automatic: false, played: [] },
  ],
  ['without a sound pauses the current one', { scene: silentScene, automatic: true, played: ['pause'] }],
  [
    'without a sound pauses the current one, even if sounds don’t start automatically',
    { scene: silentScene, automatic: false, played: ['pause'] },
  ],
  [
    'without a sound does nothing if the scene is already active',
    { scene: silentScene, isActive: true, automatic: false, played: [] },
  ],
])('a press on a scene %s', async (_, { scene, isActive = false, automatic, played }) => {
  const calls: string[] = [];
  vi.spyOn(natureSoundPlayer, 'startPlayback').mockImplementation(async () => void calls.push('start'));
  vi.spyOn(natureSoundPlayer, 'pausePlayback').mockImplementation(async () => void calls.push('pause'));
  const home = openTestControls();
  home.store.dispatch(effectActions.setAutoPlayState(automatic));
  const onPress = vi.fn();
  home.show(<SceneTile editable scene={scene} isActive={isActive} onPress={onPress} />);

  await page.getByRole('button', { name: 'Sunset', exact: true }).click();

  expect(onPress).toHaveBeenCalledOnce();
  await new Promise((resolve) => setTimeout(resolve)); // The tile calls the player only after `onPress` has resolved.
  expect(calls).toEqual(played);
});
