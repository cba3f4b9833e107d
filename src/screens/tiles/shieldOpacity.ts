import { useDeviceStateSelector } from '#/control/useDeviceState';
import { BrightnessTraitId } from '#/devices/products/traitIds';

const DARKEST = { percentage: 1 };

/** Also a dim light has to be seen: below `clear` it comes nearer to that by a share of the way. */
const liftTowards = (clear: number, share: number) => (percentage: unknown) => {
  const opacity = (Number(percentage) || 10) / 100;
  return opacity < clear ? opacity + (clear - opacity) * share : opacity;
};

export const borderOpacity = liftTowards(0.9, 0.7);
export const glowOpacity = liftTowards(0.6, 0.75);

/** The opacity of what shines in the app as brightly as the shield does. */
export function useShieldOpacity(localDeviceId: string, toOpacity: typeof glowOpacity): number {
  const brightness = useDeviceStateSelector<{ percentage?: unknown } | null>(
    localDeviceId,
    BrightnessTraitId,
    DARKEST,
  );
  return toOpacity(brightness?.percentage);
}
