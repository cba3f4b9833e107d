import { getState } from '#/core/store/storeAccess';
import { type LampPreset, presetsSlice } from '../presetsSlice';

/** Returns the presets that differ from the defaults, by their place, such as "colorPresets[2]". */
export function getChangedPresets(): Record<string, LampPreset> {
  const changed: Record<string, LampPreset> = {};
  for (const list of ['colorPresets', 'temperaturePresets'] as const) {
    const defaults = presetsSlice.getInitialState()[list];
    for (const [index, preset] of getState().presets[list].entries()) {
      if (preset !== defaults[index]) changed[`${list}[${index}]`] = preset;
    }
  }
  return changed;
}
