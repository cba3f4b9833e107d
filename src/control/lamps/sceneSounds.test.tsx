import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { untilIdle } from '#/core/testing/untilIdle';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { openTestControls } from '../testing/openTestControls';
import { SceneTile } from './SceneTile';

// A scene can have a sound, which the phone plays. In the settings, users choose whether sounds start automatically.

const silent: Effect = { id: 300, label: 'Sunset', colors: ['#FF0000'], commands: '' };
const withSound: Effect = { ...silent, sound: natureSounds[0] };

/** What the player of sounds has done. */
let played: string[];
beforeEach(() => {
  played = [];
  vi.spyOn(natureSoundPlayer, 'startPlayback').mockImplementation(async () => void played.push('start'));
  vi.spyOn(natureSoundPlayer, 'pausePlayback').mockImplementation(async () => void played.push('pause'));
});
afterEach(() => void vi.restoreAllMocks());

async function pressScene({ scene = silent, isActive = false, isAutomatic = true }): Promise<void> {
  const home = openTestControls();
  home.store.dispatch(effectActions.setAutoPlayState(isAutomatic));
  const onPress = vi.fn();
  home.show(<SceneTile editable scene={scene} isActive={isActive} onPress={onPress} />);

  await page.getByRole('button', { name: 'Sunset', exact: true }).click();

  expect(onPress).toHaveBeenCalledOnce();
  await untilIdle(); // The tile calls the player only after `onPress` has resolved.
}

describe('if sounds start automatically, a press on', () => {
  it.each([
    ['a scene with a sound starts the sound', { scene: withSound, expected: ['start'] }],
    ['the active scene doesn’t start its sound again', { scene: withSound, isActive: true, expected: [] }],
    ['a scene without a sound pauses the last sound', { scene: silent, expected: ['pause'] }],
  ])('%s', async (_, { expected, ...scene }) => {
    await pressScene(scene);
    expect(played).toEqual(expected);
  });
});

describe('if sounds don’t start automatically, a press on', () => {
  it.each([
    ['a scene with a sound changes nothing', { scene: withSound, expected: [] }],
    ['the active scene changes nothing', { scene: silent, isActive: true, expected: [] }],
    ['a scene without a sound pauses the last sound', { scene: silent, expected: ['pause'] }],
  ])('%s', async (_, { expected, ...scene }) => {
    await pressScene({ ...scene, isAutomatic: false });
    expect(played).toEqual(expected);
  });
});
