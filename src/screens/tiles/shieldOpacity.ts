import { useDeviceStateSelector } from '#/control/useDeviceState';
import { DarkestBrightness } from '#/devices/defaults';
import { BrightnessTraitId } from '#/devices/products/traitIds';

/**
 * Returns a function that converts a brightness to an opacity. To keep dim lights visible, opacities below `threshold`
 * are moved towards it: not at all if `share` is 0, and all the way if it is 1.
 */
const createOpacityCurve = (threshold: number, share: number) => (percentage: unknown) => {
  const opacity = (Number(percentage) || 10) / 100;
  return opacity < threshold ? opacity + (threshold - opacity) * share : opacity;
};

export const borderOpacity = createOpacityCurve(0.9, 0.7);
export const glowOpacity = createOpacityCurve(0.6, 0.75);

/** Returns the opacity for a glow that should look as bright as the shield. */
export function useShieldOpacity(localDeviceId: string, toOpacity: typeof glowOpacity): number {
  const brightness = useDeviceStateSelector<{ percentage?: unknown } | null>(
    localDeviceId,
    BrightnessTraitId,
    DarkestBrightness,
  );
  return toOpacity(brightness?.percentage);
}
