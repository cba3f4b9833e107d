import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import type { RGBColor } from '#/core/colors/colors';
import { hexToRgb } from '#/core/colors/colorTexts';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { DefaultColorTemperature } from '#/devices/defaults';
import { getEffects } from '#/devices/effects/effectsSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import {
  ActiveSceneTraitId,
  ColorModeTraitId,
  ColorTemperatureTraitId,
  ColorTraitId,
} from '#/devices/products/traitIds';
import { getCommonValue, type MemberValue } from '../groups/groupMembers';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';

const { RGB, CCT, CMD, SCENE } = LampColorMode;

/** The grey that represents lamps with different colours. */
const MIXED: RGBColor = { red: 166, green: 165, blue: 173 };

/** Returns the mode that all lamps in a group share. `CMD` and `SCENE` both mean that a scene is running. */
export function getGroupMode(modes: readonly MemberValue[]): LampColorMode | undefined {
  const all = (...wanted: unknown[]) => modes.every(({ value }) => wanted.includes(value));
  if (all(CCT)) return CCT;
  if (all(RGB)) return RGB;
  return all(SCENE, CMD) ? SCENE : undefined;
}

/** Lamps that haven't reported their colour temperature count as warm white. */
export const getMeanKelvin = (kelvins: readonly MemberValue<number>[]): number =>
  Math.round(kelvins.reduce((sum, { value = DefaultColorTemperature }) => sum + value, 0) / kelvins.length);

/** Returns the colour that represents a group or room as a whole. */
export function useGroupColorByColorMode(entityId: string | undefined): RGBColor | undefined {
  const [, modes] = useDeviceGroupStateSelector<LampColorMode>(entityId, ColorModeTraitId);
  const [, colors] = useDeviceGroupStateSelector<RGBColor>(entityId, ColorTraitId);
  const [, kelvins] = useDeviceGroupStateSelector<number>(entityId, ColorTemperatureTraitId);
  const [, scenes] = useDeviceGroupStateSelector<string | number>(entityId, ActiveSceneTraitId);
  const effects = useSelector(getEffects);

  return useMemo(() => {
    const mode = getGroupMode(modes);
    if (mode === CCT && kelvins.length > 0) return getColorByKelvin(getMeanKelvin(kelvins), 'rgb');
    if (mode === RGB) return getCommonValue(colors, undefined) ?? MIXED;
    if (mode !== SCENE) return MIXED;
    const scene = getCommonValue(scenes, undefined);
    if (!scene || String(scene) === '0') return MIXED;
    return hexToRgb(effects.find(({ id }) => String(id) === String(scene))?.colors.at(-1));
  }, [modes, colors, kelvins, scenes, effects]);
}
