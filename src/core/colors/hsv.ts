import type { RGBColor } from './colors';
import { hexToRgb, rgbToHex } from './colorTexts';

/** Converts a hue in degrees, and a saturation and value from 0 to 1. The channels are not rounded. */
export function hsvToRgb(h: number, s: number, v: number): RGBColor {
  const channel = (n: number) => {
    const k = (n + h / 60) % 6;
    return (v - v * s * Math.max(Math.min(k, 4 - k, 1), 0)) * 255;
  };
  return { red: channel(5), green: channel(3), blue: channel(1) };
}

export function hsvToHex(h: number, s: number, v: number): string {
  const { red, green, blue } = hsvToRgb(h, s, v);
  return rgbToHex({ red: Math.round(red), green: Math.round(green), blue: Math.round(blue) });
}

/** Returns the hue in degrees, and the saturation from 0 to 1. */
export function rgbToHueAndSaturation({ red, green, blue }: RGBColor): { hue: number; saturation: number } {
  const largest = Math.max(red, green, blue);
  const range = largest - Math.min(red, green, blue);
  if (range === 0) return { hue: 0, saturation: 0 };
  const sixths =
    largest === red
      ? (green - blue) / range
      : largest === green
        ? (blue - red) / range + 2
        : (red - green) / range + 4;
  return { hue: (sixths * 60 + 360) % 360, saturation: range / largest };
}

/** Returns where a colour is on a colour wheel of full brightness. An invalid colour counts as white. */
export const getHueAndSaturation = (color: string): { hue: number; saturation: number } =>
  rgbToHueAndSaturation(hexToRgb(color) ?? { red: 255, green: 255, blue: 255 });
