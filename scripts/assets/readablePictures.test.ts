import { Resvg } from '@resvg/resvg-js';
import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../../src/core/colors/colors.ts';
import { getContrast, layColor } from '../../src/core/colors/contrast.ts';
import { makeReadable } from '../../src/core/themes/readableColors.ts';
import { type AppTheme, themes } from '../../src/core/themes/themes.ts';
import { picture } from './drawing.ts';
import { skins } from './skins.ts';
import { soundPictures } from './soundPictures.ts';

// The app shows texts and icons over pictures. They need enough contrast to the colours behind them.

describe.each(themes)('on the background picture of the theme $name', (theme) => {
  const colors = makeReadable(theme.colors); // as the app shows them

  it.each([
    ['text', { color: colors.text, minContrast: 4.5 }],
    ['text in the accent colour', { color: colors.accent, minContrast: 4.5 }],
    // Its contrast may be lower, because it can be over details of a picture, such as a flower.
    ['less important text', { color: colors.quiet, minContrast: 3.5 }],
  ])('%s can be read everywhere', (_, { color, minContrast }) => {
    const screen = renderBackground(theme, 360, 640); // pixels
    const aboveTabs = { top: 0, bottom: 11 / 12 }; // the tabs fill the rest of the screen

    expect(findUnreadablePlaces(screen, aboveTabs, { color, minContrast })).toEqual([]);
  });

  it.each(Object.entries(colors.tab))('the icon of an %s tab can be seen', (_, iconColor) => {
    const screen = renderBackground(theme, 90, 160); // pixels, which are enough to compare colours
    const colorsBehindTabs = screen.slice(Math.ceil((160 * 11) / 12)).flat();

    const contrasts = colorsBehindTabs.map((behind) => contrastOn(behind, iconColor));
    expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(3);
  });
});

// Each nature sound has a picture with its name on it. Light themes show the picture by day, and dark themes by night.
const defaultThemes = themes.filter((theme) => theme.isDefaultLightTheme || theme.isDefaultDarkTheme);
describe.each(defaultThemes)('in the theme $name, the name of a nature sound can be read', (theme) => {
  // How SoundCard.tsx shows the picture and the name. Change these values together with its styles.
  const SIZE = 165;
  const OPACITY = 0.7;
  const placeOfName = { top: 0.77, bottom: 0.95 };
  const color = `${theme.colors.text}E6`; // 90 % opaque

  it.each(soundPictures.map(([draw, sound]) => ({ sound, draw })))('on the picture of $sound', ({ draw }) => {
    const card = layColor(theme.colors.card, { red: 0, green: 0, blue: 0 }); // black only matters if it is translucent
    const soundCard = render(draw(100, theme.isDark), SIZE, SIZE, (pixel) => {
      const mix = (channel: keyof RGBColor) => OPACITY * pixel[channel] + (1 - OPACITY) * card[channel];
      return { red: mix('red'), green: mix('green'), blue: mix('blue') };
    });

    expect(findUnreadablePlaces(soundCard, placeOfName, { color, minContrast: 4.5 })).toEqual([]);
  });
});

/** The colours of a picture's pixels, row by row. */
type Pixels = RGBColor[][];

/** Renders a drawing. `show` returns the colour in which the app shows a pixel. */
function render(drawing: string, width: number, height: number, show: (pixel: RGBColor) => RGBColor): Pixels {
  const { pixels } = new Resvg(picture(width, height, drawing)).render();
  return Array.from({ length: height }, (_row, y) =>
    Array.from({ length: width }, (_pixel, x) => {
      const [red = 0, green = 0, blue = 0] = pixels.subarray(4 * (y * width + x));
      return show({ red, green, blue });
    }),
  );
}

/** Renders what is behind the texts of a screen: the picture of the theme, below its translucent background colour. */
function renderBackground({ backgroundImageUrl, colors }: AppTheme, width: number, height: number): Pixels {
  const fileName = backgroundImageUrl!.split('/').at(-1)!;
  const drawing = skins[fileName]!((100 * height) / width); // skins are drawn 100 units wide
  return render(drawing, width, height, (pixel) => layColor(colors.background, pixel));
}

/**
 * Returns the places ("x, y") in a part of the picture where a letter would be hard to read, because more than a third
 * of it would have too little contrast. The part is given in shares of the height.
 */
function findUnreadablePlaces(
  pixels: Pixels,
  { top, bottom }: { top: number; bottom: number },
  { color, minContrast }: { color: string; minContrast: number },
): string[] {
  const LETTER = { width: 8, height: 12 }; // pixels
  const width = pixels[0]!.length;
  const places: string[] = [];
  for (
    let y = Math.ceil(pixels.length * top);
    y + LETTER.height <= pixels.length * bottom;
    y += LETTER.height
  )
    for (let x = 0; x + LETTER.width <= width; x += LETTER.width) {
      const behind = pixels.slice(y, y + LETTER.height).flatMap((row) => row.slice(x, x + LETTER.width));
      const hidden = behind.filter((pixel) => contrastOn(pixel, color) < minContrast);
      if (hidden.length > behind.length / 3) places.push(`${x}, ${y}`);
    }
  return places;
}

/** Returns the contrast between a text or icon, which may be translucent, and the colour behind it. */
const contrastOn = (behind: RGBColor, color: string) => getContrast(layColor(color, behind), behind);
