import type { RGBColor } from '#/core/colors/colors';

/** The hue is in degrees, saturation and value go from 0 to 1; the channels go to 255 and are not rounded. */
export function hsvToRgb(h: number, s: number, v: number): RGBColor {
  const sector = Math.floor(h / 60);
  const f = h / 60 - sector;
  const p = v * (1 - s);
  const q = v * (1 - f * s);
  const t = v * (1 - (1 - f) * s);
  const sectors = [
    [v, t, p],
    [q, v, p],
    [p, v, t],
    [p, q, v],
    [t, p, v],
    [v, p, q],
  ];
  const [red = 0, green = 0, blue = 0] = sectors[sector % 6] ?? [];
  return { red: red * 255, green: green * 255, blue: blue * 255 };
}

/** Whole degrees; saturation and value from 0 to 1, with two decimals. */
export function rgbToHsv({ red, green, blue }: RGBColor): { h: number; s: number; v: number } {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const max = Math.max(r, g, b);
  const range = max - Math.min(r, g, b);
  let sector = 0;
  if (range === 0) sector = 0;
  else if (max === r) sector = (g - b) / range + (g < b ? 6 : 0);
  else if (max === g) sector = (b - r) / range + 2;
  else sector = (r - g) / range + 4;
  const rounded = (value: number) => Math.round(value * 100) / 100;
  return { h: Math.round(sector * 60), s: rounded(max === 0 ? 0 : range / max), v: rounded(max) };
}

/** 512 hues backwards around the wheel, one for each place in the spectrum. */
const rainbow = Array.from({ length: 512 }, (_, place) => Math.ceil(360 - (place * 360) / 512));

export const getRainbowHueArr = (): readonly number[] => rainbow;
