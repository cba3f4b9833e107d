import type { RGBColor } from './colors';
import { hexToRgb } from './colorTexts';

/** Blends a colour with the one below it. If the colour has eight digits, the last two are the alpha. */
export function layColor(color: string, below: RGBColor): RGBColor {
  const top = color.startsWith('#') && hexToRgb(color.slice(0, 7));
  if (!top) return below; // "transparent"
  const alpha = color.length > 7 ? Number.parseInt(color.slice(7), 16) / 255 : 1;
  const mix = (channel: keyof RGBColor) => top[channel] * alpha + below[channel] * (1 - alpha);
  return { red: mix('red'), green: mix('green'), blue: mix('blue') };
}

function getLuminance({ red, green, blue }: RGBColor): number {
  const light = (channel: number) =>
    channel <= 10 ? channel / 255 / 12.92 : ((channel / 255 + 0.055) / 1.055) ** 2.4;
  return 0.2126 * light(red) + 0.7152 * light(green) + 0.0722 * light(blue);
}

/**
 * Returns the contrast ratio, from 1 for the same colour to 21 for black on white. Texts need 4.5, drawings and large
 * texts 3.
 */
export function getContrast(one: RGBColor, other: RGBColor): number {
  const [dark, bright] = [getLuminance(one), getLuminance(other)].sort((a, b) => a - b) as [number, number];
  return (bright + 0.05) / (dark + 0.05);
}
