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

/** Stands for lamps that shine in different colours. */
const MIXED: RGBColor = { red: 166, green: 165, blue: 173 };

/** The mode that all lamps of a group share, however they name a running scene. */
export function getGroupMode(modes: readonly MemberValue[]): LampColorMode | undefined {
  const all = (...wanted: unknown[]) => modes.every(({ value }) => wanted.includes(value));
  if (all(CCT)) return CCT;
  if (all(RGB)) return RGB;
  return all(SCENE, CMD) ? SCENE : undefined;
}

/** The mean of what lamps report; one without a white of its own counts as a warm one. */
export const getMeanKelvin = (kelvins: readonly MemberValue<number>[]): number =>
  Math.round(kelvins.reduce((sum, { value = DefaultColorTemperature }) => sum + value, 0) / kelvins.length);

/** The colour in which a group or room shines as a whole. */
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
