/*
 * Checks the mode that the hook derives for a single lamp. Each row gives a report and the
 * expected mode, and the store holds one effect with the id 301. The lamp starts with an empty
 * state and the hook is drawn before the report comes in, so the test also proves that the result
 * follows a change.
 */
import { expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { effectActions } from '#/devices/effects/effectsSlice';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useDeviceMode } from './useDeviceMode';

/** A scene that the user has added. */
const sunset = { id: 301, label: 'Sunset', colors: ['#ff0000', '#0000ff'], commands: '' };

// The lamp reports its scene as text, "301", while the effect's id is the number 301, so the third
// row also covers the conversion.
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
])('a lamp is in the mode %s', async (_, { reported, mode }) => {
  const home = openTestControls();
  home.store.dispatch(effectActions.addEffect(sunset));
  home.addDevice('lamp', {});
  const drawn = drawHook(home, () => useDeviceMode('lamp')[0]);
  await changeAndDraw(() => home.report('lamp', reported));
  expect(drawn.result).toBe(mode);
});
