import { beforeEach, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useScenes, useScenesColor } from './scenes';
import { useDeviceMode } from './useDeviceMode';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

it.each([
  { state: {}, mode: 'cct' },
  { state: { mode: 'rgb' }, mode: 'rgb' },
  { state: { mode: 'cmd', active_scene: '117' }, mode: 'scene' },
  // The app has no scene with this number.
  { state: { mode: 'cmd', active_scene: '999' }, mode: 'cmd' },
])('a lamp that reports $state is in the mode $mode', async ({ state, mode }) => {
  home.addDevice('lamp', {});
  const lampMode = drawHook(home, () => useDeviceMode('lamp')[0]);
  await changeAndDraw(() => home.report('lamp', state));
  expect(lampMode.result).toBe(mode);
});

it('white lamps can play five scenes', () => {
  expect(drawHook(home, () => useScenes('cwww')).result).toHaveLength(5);
});

it('a scene has the colour with which it ends, and no scene has none', () => {
  expect(drawHook(home, () => useScenesColor('100')).result).toBe('#FFA758');
  expect(drawHook(home, () => useScenesColor(0)).result).toBeUndefined();
});
