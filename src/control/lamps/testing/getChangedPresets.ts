import type { openTestControls } from '../../testing/openTestControls';
import { presetsSlice } from '../presetsSlice';

/** Returns the presets that differ from the default ones, with their places in the lists of colours and whites. */
export function getChangedPresets({ store }: ReturnType<typeof openTestControls>) {
  const defaults = presetsSlice.getInitialState();
  const { colorPresets, temperaturePresets } = store.getState().presets;
  return {
    colors: colorPresets.flatMap((preset, place) =>
      preset === defaults.colorPresets[place] ? [] : { place, ...preset },
    ),
    whites: temperaturePresets.flatMap((preset, place) =>
      preset === defaults.temperaturePresets[place] ? [] : { place, ...preset },
    ),
  };
}
