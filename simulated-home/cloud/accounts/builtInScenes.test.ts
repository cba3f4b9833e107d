import { expect, it } from 'vitest';
import { parseScript } from '../../devices/commandScript.ts';
import { builtInScenes } from './builtInScenes.ts';

const scenes = await builtInScenes('http://cloud');

/** The length from which the app adds no more steps to a scene. */
const MAX_LENGTH = 700;

it('every built-in scene has an id of its own', () => {
  expect(new Set(scenes.map(({ id }) => id)).size).toBe(scenes.length);
});

it.each(scenes)(
  'the app can edit the scene $label, because it alternates between states and pauses',
  (scene) => {
    const { steps } = parseScript(scene.commands);

    expect(steps.length % 2).toBe(0);
    expect(steps.at(-1)!.word).toBe('p');
    expect(scene.commands.length).toBeLessThanOrEqual(MAX_LENGTH);
  },
);
