import type { RGBColor } from '#/core/colors/colors';
import { rgbToHueAndSaturation } from '#/core/colors/hsv';

const rounded = (value: number) => Math.round(value * 100) / 100;

/** Returns the hue in whole degrees, and the saturation and value from 0 to 1 with two decimals. */
export function rgbToHsv(color: RGBColor): { h: number; s: number; v: number } {
  const { hue, saturation } = rgbToHueAndSaturation(color);
  const value = Math.max(color.red, color.green, color.blue) / 255;
  return { h: Math.round(hue), s: rounded(saturation), v: rounded(value) };
}

/** 512 hues, backwards around the colour wheel. There is one for each frequency in the spectrum. */
const rainbow = Array.from({ length: 512 }, (_, place) => Math.ceil(360 - (place * 360) / 512));

export const getRainbowHueArr = (): readonly number[] => rainbow;
