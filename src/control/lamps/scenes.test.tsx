import { beforeEach, describe, expect, it } from 'vitest';
import { effectActions } from '#/devices/effects/effectsSlice';
import { drawHook } from '../testing/drawHook';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { useScenes, useScenesColor } from './scenes';

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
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
    const sunset = { id: 301, label: 'Sunset', colors: ['#ff0000', '#0000ff'], commands: '' };
    home.store.dispatch(effectActions.addEffect(sunset));
    expect(drawHook(home, () => useScenesColor('301')).result).toBe('#0000ff');
  });

  it('is missing without a scene, which has the number 0', () => {
    expect(drawHook(home, () => useScenesColor(0)).result).toBeUndefined();
  });
});
