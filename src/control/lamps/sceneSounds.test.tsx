import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { natureSounds } from '#/core/appConfig/natureSounds';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { SceneTile } from './SceneTile';

// A scene can have a sound, which the phone plays. In the settings, users choose whether sounds start automatically.

const silentScene: Effect = { id: 300, label: 'Sunset', colors: ['#FF0000'], commands: '' };
const sceneWithSound: Effect = { ...silentScene, sound: natureSounds[0] };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});
afterEach(() => void vi.restoreAllMocks());

/** Presses the tile of a scene, and returns what the player of sounds does. */
async function press(scene: Effect, { isActive }: { isActive: boolean }): Promise<string[]> {
  const calls: string[] = [];
  vi.spyOn(natureSoundPlayer, 'startPlayback').mockImplementation(async () => void calls.push('start'));
  vi.spyOn(natureSoundPlayer, 'pausePlayback').mockImplementation(async () => void calls.push('pause'));
  const onPress = vi.fn();
  home.show(<SceneTile editable scene={scene} isActive={isActive} onPress={onPress} />);

  await page.getByRole('button', { name: 'Sunset', exact: true }).click();
  expect(onPress).toHaveBeenCalledOnce();
  // The tile calls the player only after `onPress` has resolved.
  await new Promise((resolve) => setTimeout(resolve));
  return calls;
}

describe('if sounds start automatically, a press on a scene', () => {
  beforeEach(() => void home.store.dispatch(effectActions.setAutoPlayState(true)));

  it.each([
    ['starts its sound', { scene: sceneWithSound, isActive: false, played: ['start'] }],
    [
      'doesn’t start its sound again if the scene is already active',
      { scene: sceneWithSound, isActive: true, played: [] },
    ],
    ['without a sound pauses the current one', { scene: silentScene, isActive: false, played: ['pause'] }],
  ])('%s', async (_, { scene, isActive, played }) => {
    expect(await press(scene, { isActive })).toEqual(played);
  });
});

describe('if sounds don’t start automatically, a press on a scene', () => {
  beforeEach(() => void home.store.dispatch(effectActions.setAutoPlayState(false)));

  it.each([
    ['doesn’t start its sound', { scene: sceneWithSound, isActive: false, played: [] }],
    ['without a sound pauses the current one', { scene: silentScene, isActive: false, played: ['pause'] }],
    [
      'without a sound does nothing if the scene is already active',
      { scene: silentScene, isActive: true, played: [] },
    ],
  ])('%s', async (_, { scene, isActive, played }) => {
    expect(await press(scene, { isActive })).toEqual(played);
  });
});
