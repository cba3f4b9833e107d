/*
 * Determines the colour in which a lamp is drawn. `useLampLight` gathers the lamp's values with
 * hooks, and `getLampColor` chooses among them without hooks, so one reading can be used to ask
 * for the colours of several modes.
 */
import type { RGBColor } from '#/core/colors/colors';
import { hexToRgb } from '#/core/colors/colorTexts';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { DefaultColorTemperature, DefaultRGBColor } from '#/devices/defaults';
import { LampColorMode } from '#/devices/lampColorMode';
import { ActiveSceneTraitId, ColorTemperatureTraitId, ColorTraitId } from '#/devices/products/traitIds';
import { useDeviceStateSelector } from '../useDeviceState';
import { useScenesColor } from './scenes';
import { useDeviceMode } from './useDeviceMode';

/** Returns everything that determines the colour of a lamp. */
export function useLampLight(localDeviceId: string) {
  const [mode] = useDeviceMode(localDeviceId);
  const color = useDeviceStateSelector<RGBColor>(localDeviceId, ColorTraitId, DefaultRGBColor);
  const temperature = useDeviceStateSelector(localDeviceId, ColorTemperatureTraitId, DefaultColorTemperature);
  const scene = useDeviceStateSelector<string | number>(localDeviceId, ActiveSceneTraitId);
  return { mode, color, temperature, sceneColor: hexToRgb(useScenesColor(scene)) };
}

type LampLight = ReturnType<typeof useLampLight>;

/** The controls on a mode's tab pass `lampMode` to get the lamp's colour in that mode. */
export function getLampColor(light: LampLight, lampMode?: LampColorMode): RGBColor | undefined {
  const { mode, color, temperature, sceneColor } = light;
  // A scene tab without a scene colour falls back to the lamp's own mode. For example, a lamp in
  // `RGB` then shows its colour, but one that is itself in `SCENE` gets undefined.
  const isWithoutScene = lampMode === LampColorMode.SCENE && !sceneColor;
  const shown = isWithoutScene ? mode : (lampMode ?? mode);
  if (shown === LampColorMode.CCT) return getColorByKelvin(temperature, 'rgb');
  // `CMD` ends up here too and gives the reported colour, since the app has no effect to take one
  // from.
  return shown === LampColorMode.SCENE ? sceneColor : color;
}

/** Returns undefined for a scene without colours. */
export const useLampColor = (localDeviceId: string): RGBColor | undefined =>
  getLampColor(useLampLight(localDeviceId));

/** LED shields have no white mode. */
export function useShieldColor(localDeviceId: string): RGBColor | undefined {
  // If a shield reports the white mode, its colour is returned and the temperature is ignored.
  const { mode, color, sceneColor } = useLampLight(localDeviceId);
  return mode === LampColorMode.SCENE ? sceneColor : color;
}
