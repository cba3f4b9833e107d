import type { RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { clamp } from '#/core/numbers';
import type { ThemeColors } from '#/core/themes/themes';
import { DarkestBrightness } from '#/devices/defaults';
import type { SliderLook } from './Slider';

export interface Brightness {
  percentage: number;
}

/** How long lamps take to reach a new brightness, in milliseconds. */
export const BRIGHTNESS_OPTIONS = { transitionTime: 200 };

export const clampPercentage = (percentage: number): number =>
  clamp(percentage, DarkestBrightness.percentage, 100);

/** Returns the percentage that sliders show. */
export const getPercentage = (brightness: Partial<Brightness> | null | undefined): number =>
  clampPercentage(Math.trunc(brightness?.percentage ?? 0) || 0);

/**
 * Returns the colours of a brightness slider. While the light is on, the slider is filled with the light's colour.
 * Otherwise, only the knob has that colour.
 */
export function getBrightnessLook(
  { brightnessOff, cardSecondary }: ThemeColors,
  color: RGBColor | undefined,
  isShining: boolean,
): SliderLook {
  const shown = rgbToHex(color, cardSecondary);
  const knob = isShining ? cardSecondary : shown;
  return {
    gradientEnd: isShining ? shown : brightnessOff,
    sliderColors: { knob, knobBorder: knob },
  };
}
