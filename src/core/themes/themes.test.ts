import { expect, it } from 'vitest';
import { type Colour, themes } from './themes';

type Rgb = [number, number, number];

/** The colour that is seen when this one lies over another. */
function over(colour: Colour, below: Rgb): Rgb {
  if (colour === 'transparent') return below;
  const [red, green, blue, alpha = 255] = colour.match(/[0-9A-F]{2}/g)!.map((digits) => parseInt(digits, 16));
  const mix = (top: number, index: 0 | 1 | 2) => (top * alpha + below[index] * (255 - alpha)) / 255;
  return [mix(red!, 0), mix(green!, 1), mix(blue!, 2)];
}

function luminance(colour: Rgb): number {
  const [red, green, blue] = colour.map((value) =>
    value <= 10 ? value / 255 / 12.92 : ((value / 255 + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}

function contrast(first: Rgb, second: Rgb): number {
  const [dark, bright] = [luminance(first), luminance(second)].sort((one, other) => one - other);
  return (bright! + 0.05) / (dark! + 0.05);
}

it.each(themes)('$name: text can be read on cards and on the background', ({ colors }) => {
  const background = over(colors.background, over(colors.backgroundSecondary, [0, 0, 0]));
  for (const below of [background, over(colors.card, background), over(colors.cardSecondary, background)]) {
    expect(contrast(over(colors.text, below), below)).toBeGreaterThanOrEqual(4.5);
  }
});
