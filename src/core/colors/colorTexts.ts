import type { RGBColor } from './colors';

const digits = (channel: number) => Math.trunc(Math.min(255, channel)).toString(16).padStart(2, '0');

/** Converts a colour to "#" and two lower-case digits for each channel. Returns the fallback for an invalid colour. */
export function rgbToHex<Fallback extends string | undefined = undefined>(
  color: RGBColor | null | undefined,
  fallback?: Fallback,
): string | Fallback {
  if (!color || Object.values(color).some((value) => value < 0)) return fallback as Fallback;
  return `#${digits(color.red)}${digits(color.green)}${digits(color.blue)}`;
}

/** Reads one or two hexadecimal digits for each channel, and ignores all other characters. A missing channel is 255. */
export function hexToRgb(text: string | null | undefined): RGBColor | undefined {
  const runs = text?.match(/[\da-f]{1,2}/gi);
  if (!runs) return undefined;
  const [red = 255, green = 255, blue = 255] = runs.map((run) => Number.parseInt(run, 16));
  return { red, green, blue };
}

/** Converts a colour to "rgb(…)", or to "rgba(…)" if there is an alpha other than 0. */
export function hexToRGB(text: string, alpha?: number): string {
  const { red, green, blue } = hexToRgb(text) ?? { red: 255, green: 255, blue: 255 };
  return alpha ? `rgba(${red},${green},${blue},${alpha})` : `rgb(${red},${green},${blue})`;
}
