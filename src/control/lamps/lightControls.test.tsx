import { describe, expect, it } from 'vitest';
import { startScene } from './testing/startScene';

// The lamps are playing a scene when the user chooses a colour or a white. Lamps have separate modes for scenes, colours
// and whites, so the first choice also sets the new mode.

describe.each(['colour wheel', 'tile for lime', 'slider for whites', 'tile for 4000 K'] as const)(
  'when the user chooses a light with the %s,',
  (control) => {
    it('a single lamp ends its scene, and fades to the new light', async () => {
      const home = await startScene({ control, of: 'left lamp' });

      await home.userChoosesLight();
      expect(home.takeMessages()).toEqual([
        'left lamp: new mode and light, with a fade of 600 ms',
        'left lamp: end of scene',
      ]);

      await home.userChoosesLight(); // The scene is over now.
      expect(home.takeMessages()).toEqual(['left lamp: new light, with a fade of 600 ms']);
    });

    it('the lamps of a group end their scenes, and get the new light without a fade', async () => {
      const home = await startScene({ control, of: 'group' });

      await home.userChoosesLight();
      expect(home.takeMessages()).toEqual([
        'left lamp: new mode and light',
        'right lamp: new mode and light',
        'left lamp: end of scene',
        'right lamp: end of scene',
      ]);

      await home.userChoosesLight(); // The scenes are over now.
      expect(home.takeMessages()).toEqual(['left lamp: new light', 'right lamp: new light']);
    });

    // Presets are lights that users can choose again later.
    it.each(['left lamp', 'group'] as const)(
      'the new light of the %s is saved in the active preset, with the brightness',
      async (target) => {
        const home = await startScene({ control, of: target, brightness: 30 });

        await home.userChoosesLight();

        expect(home.readActivePreset()).toBe('new light at 30 percent');
      },
    );
  },
);
