import { clamp } from '#/core/numbers';
import type { RGBColor } from './colors';
import { rgbToHex } from './colorTexts';

const toChannel = (value: number) => Math.round(clamp(value, 0, 255));

/** Returns the colour of white light, by Tanner Helland's published approximation. */
export function getColorByKelvin(kelvin?: number, format?: 'hex'): string;
export function getColorByKelvin(kelvin: number | undefined, format: 'rgb'): RGBColor;
export function getColorByKelvin(kelvin = 3000, format: 'hex' | 'rgb' = 'hex'): string | RGBColor {
  const t = kelvin / 100;
  const isWarm = t <= 66;
  const red = isWarm ? 255 : 329.698727446 * (t - 60) ** -0.1332047592;
  const green = isWarm
    ? 99.4708025861 * Math.log(t) - 161.1195681661
    : 288.1221695283 * (t - 60) ** -0.0755148492;
  const blue = t >= 66 ? 255 : t <= 19 ? 0 : 138.5177312231 * Math.log(t - 10) - 305.0447927307;
  const color = { red: toChannel(red), green: toChannel(green), blue: toChannel(blue) };
  return format === 'rgb' ? color : rgbToHex(color, '#ffffff');
}
