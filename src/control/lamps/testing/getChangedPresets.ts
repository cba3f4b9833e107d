import type { TestControls } from '../../testing/openTestControls';
import { presetsSlice } from '../presetsSlice';

/** Returns the presets that differ from the default ones, with the name of their list and their place in it. */
export function getChangedPresets({ store }: TestControls) {
  const defaults = presetsSlice.getInitialState();
  const { presets } = store.getState();
  return (['colorPresets', 'temperaturePresets'] as const).flatMap((list) =>
    defaults[list].flatMap((preset, place) =>
      presets[list][place] === preset ? [] : { list, place, ...presets[list][place] },
    ),
  );
}
