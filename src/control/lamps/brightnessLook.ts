import type { RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { clamp } from '#/core/numbers';
import type { ThemeColors } from '#/core/themes/themes';
import type { SliderLook } from './Slider';

export interface Brightness {
  percentage: number;
}

/** Milliseconds a lamp takes to its new brightness. */
export const BRIGHTNESS_OPTIONS = { transitionTime: 200 };

/** What a slider shows of it: never nothing, however dark. */
export const getPercentage = (brightness: Partial<Brightness> | null | undefined): number =>
  clamp(Math.trunc(brightness?.percentage ?? 1) || 1, 1, 100);

/** What shines fills its slider with its colour; of what is dark or out of reach only the knob keeps it. */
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
