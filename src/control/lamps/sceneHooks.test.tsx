import { beforeEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { drawHook } from '../testing/drawHook';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { useScenes, useScenesColor } from './scenes';
import { useDeviceMode } from './useDeviceMode';

const sunset: Effect = { id: 301, label: 'Sunset', colors: ['#ff0000', '#0000ff'], commands: '' };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
  home.store.dispatch(effectActions.addEffect(sunset));
});

describe('a lamp is in the mode', () => {
  it.each([
    ['"cct" (white) until it reports a mode', { reported: {}, mode: 'cct' }],
    ['"rgb" if it reports that', { reported: { mode: 'rgb' }, mode: 'rgb' }],
    [
      '"scene" if it plays a scene of the app',
      { reported: { mode: 'cmd', active_scene: '301' }, mode: 'scene' },
    ],
    [
      '"cmd" if it plays a scene that the app doesn’t have',
      { reported: { mode: 'cmd', active_scene: '999' }, mode: 'cmd' },
    ],
  ])('%s', async (_, { reported, mode }) => {
    home.addDevice('lamp', {});
    const drawn = drawHook(home, () => useDeviceMode('lamp')[0]);
    await changeAndDraw(() => home.report('lamp', reported));
    expect(drawn.result).toBe(mode);
  });
});

it('white lamps can play only the scenes that need no colours', () => {
  const scenes = drawHook(home, () => useScenes('cwww')).result;
  expect(scenes.map(({ label }) => label)).toEqual([
    'Warm White',
    'Daylight',
    'Cold White',
    'Night Light',
    'Sunrise',
  ]);
});

describe('the colour of a lamp that plays a scene', () => {
  it('is the last colour of the scene', () => {
    expect(drawHook(home, () => useScenesColor('301')).result).toBe('#0000ff');
  });

  it('is missing without a scene, which has the number 0', () => {
    expect(drawHook(home, () => useScenesColor(0)).result).toBeUndefined();
  });
});
