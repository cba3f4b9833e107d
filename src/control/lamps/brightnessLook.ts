import type { RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { clamp } from '#/core/numbers';
import type { ThemeColors } from '#/core/themes/themes';
import type { SliderLook } from './Slider';

export interface Brightness {
  percentage: number;
}

/** How long lamps take to reach a new brightness, in milliseconds. */
export const BRIGHTNESS_OPTIONS = { transitionTime: 200 };

/** Returns the percentage that sliders show, which is at least 1. */
export const getPercentage = (brightness: Partial<Brightness> | null | undefined): number =>
  clamp(Math.trunc(brightness?.percentage ?? 1) || 1, 1, 100);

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
