/*
 * Checks which single colour stands for a group, depending on the modes, colours, whites and
 * scenes of its lamps. Each test fills a fresh home through `drawGroup`, which draws the hook and
 * turns its colour into hex text. The last tests then cut a connection and expect the drawn result
 * to follow.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { DeviceState } from '#/communication/messages/deviceState';
import { rgbToHex } from '#/core/colors/colorTexts';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { themes } from '#/core/themes/themes';
import { effectActions } from '#/devices/effects/effectsSlice';
import { drawHook } from '../testing/drawHook';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { useGroupColorByColorMode } from './useGroupColorByColorMode';

const red = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
const blue = { mode: 'rgb', color: { red: 0, green: 0, blue: 255 } };
/**
 * Only blue differs, by 9 of 255. Colours must be equal to count as shared, there is no tolerance.
 */
const almostRed = { mode: 'rgb', color: { red: 255, green: 0, blue: 9 } };
/**
 * The colour is still red and only the mode differs, so comparing the colours alone would wrongly
 * give red.
 */
const whiteThatWasRed = { ...red, mode: 'cct' };
/**
 * The two colours differ so that taking the first one instead of the last would be noticed.
 */
const greenEffect = { id: 301, label: 'Green', colors: ['#ffffff', '#00ff00'], commands: '' };
const GREEN_SCENE = '301';
const NO_SCENE = '0';
/** Stands for lamps that have no colour in common. */
const GREY = themes[0]!.colors.disabled.toLowerCase();
/**
 * Both rows have the mean (2700 + 3300) / 2 = 3000, because a missing temperature counts as 2700.
 */
const WHITE_OF_3000_K = '#ffb16e';

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
  home.store.dispatch(effectActions.addEffect(greenEffect));
});

// The expected grey comes from the first theme, while the hook has its own constant. These rows
// fail if the two drift apart.
it.each([
  ['in the colour that its lamps share', { left: red, right: red, color: '#ff0000' }],
  ['in grey if its colours differ a little', { left: red, right: almostRed, color: GREY }],
  ['in grey if one of its lamps has turned white', { left: red, right: whiteThatWasRed, color: GREY }],
])('a group is shown %s', (_, { left, right, color }) => {
  expect(drawGroup({ left, right }).result).toBe(color);
});

it.each([
  ['in the mean of its whites', { left: { mode: 'cct', temperature: 2700 } }],
  ['as if a lamp that has reported no white had 2700 K', { left: { mode: 'cct' } }],
])('a group of white lamps is shown %s', (_, { left }) => {
  const group = drawGroup({ left, right: { mode: 'cct', temperature: 3300 } });
  expect(group.result).toBe(WHITE_OF_3000_K);
});

// The store only has the effect 301. The scenes 117 and 999 are unknown, and "0" means that no
// scene is running.
it.each([
  ['in the last colour of its scene', { left: GREEN_SCENE, right: GREEN_SCENE, color: '#00ff00' }],
  ['in grey if its lamps play different scenes', { left: GREEN_SCENE, right: '117', color: GREY }],
  ['in grey if its scene has ended', { left: NO_SCENE, right: NO_SCENE, color: GREY }],
  ['without a colour if the app doesn’t know its scene', { left: '999', right: '999', color: undefined }],
])('a group that plays scenes is shown %s', (_, { left, right, color }) => {
  const playing = (scene: string) => ({ mode: 'cmd', active_scene: scene });
  expect(drawGroup({ left: playing(left), right: playing(right) }).result).toBe(color);
});

describe('a lamp out of reach', () => {
  it('doesn’t count', async () => {
    const group = drawGroup({ red, blue });
    expect(group.result).toBe(GREY);

    // Only red is left to compare, so the group is no longer mixed.
    await changeAndDraw(() => home.setConnection('blue', { status: 'unreachable' }));

    expect(group.result).toBe('#ff0000');
  });

  it('leaves its group grey if no other lamp is connected', async () => {
    const group = drawGroup({ red });
    expect(group.result).toBe('#ff0000');

    // Now the hook has no members at all. An empty list passes the check for a shared white mode,
    // and only the hook's check of the list's length leads to grey instead of a mean of nothing.
    await changeAndDraw(() => home.setConnection('red', { status: 'unreachable' }));

    expect(group.result).toBe(GREY);
  });
});

/** Calls the hook for a group of these lamps. The `result` is the colour as a text. */
function drawGroup(lamps: Record<string, DeviceState>) {
  // The keys serve as device ids, and the group is then made of the same keys.
  for (const [id, state] of Object.entries(lamps)) home.addDevice(id, state);
  home.addGroup('group', Object.keys(lamps));
  return drawHook(home, () => rgbToHex(useGroupColorByColorMode('group')));
}
