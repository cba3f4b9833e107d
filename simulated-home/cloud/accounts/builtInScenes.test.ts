import { expect, test } from 'vitest';
import { parseScript } from '../../devices/commandScript.ts';
import { builtInScenes } from './builtInScenes.ts';

test('devices can run every built-in scene, and the app can edit it', async () => {
  const scenes = await builtInScenes('http://cloud');
  expect(new Set(scenes.map(({ id }) => id)).size).toBe(scenes.length);
  for (const { label, commands } of scenes) {
    const { steps } = parseScript(commands);
    expect([label, steps.length % 2, steps.at(-1)?.word, commands.length <= 700]).toEqual([
      label,
      0,
      'p',
      true,
    ]);
  }
});
