import { hexToRgb } from './colorTexts';

const digits = (channel: number) =>
  Math.round(channel * 255)
    .toString(16)
    .padStart(2, '0');

/** The hue is in degrees, saturation and value go from 0 to 1. */
export function hsvToHex(h: number, s: number, v: number): string {
  const channel = (n: number) => {
    const k = (n + h / 60) % 6;
    return digits(v - v * s * Math.max(Math.min(k, 4 - k, 1), 0));
  };
  return `#${channel(5)}${channel(3)}${channel(1)}`;
}

/** Where a colour lies on a wheel of full brightness; what cannot be read is white. */
export function getHueAndSaturation(color: string): { hue: number; saturation: number } {
  const { red, green, blue } = hexToRgb(color) ?? { red: 255, green: 255, blue: 255 };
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
