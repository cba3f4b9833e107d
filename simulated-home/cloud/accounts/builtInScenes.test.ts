import { expect, it } from 'vitest';
import { parseScript } from '../../devices/commandScript.ts';
import { builtInScenes } from './builtInScenes.ts';

const scenes = await builtInScenes('http://cloud');

it('every built-in scene has an id of its own', () => {
  expect(new Set(scenes.map(({ id }) => id)).size).toBe(scenes.length);
});

// The app's editor shows a scene as a list of phases: what the device does, and for how long.
it.each(scenes)(
  'the app can edit the scene $label, because each of its states is followed by a pause',
  ({ commands }) => {
    const steps = parseScript(commands).steps.map(({ word }) => (word === 'p' ? 'pause' : 'state'));

    expect(steps.join(' ')).toMatch(/^(state pause ?)+$/);
  },
);

it.each(scenes)('the app can add another phase to the scene $label', ({ commands }) => {
  const LONGEST_EDITABLE_SCRIPT = 700;

  expect(commands.length).toBeLessThanOrEqual(LONGEST_EDITABLE_SCRIPT);
});
