import { Resvg } from '@resvg/resvg-js';
import { beforeAll, describe, expect, it } from 'vitest';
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
  const TOP_OF_TABS = 11 / 12; // the tabs fill the rest of the screen
  let screen: Pixels;
  beforeAll(() => {
    screen = renderBackground(theme, 360, 640);
  });

  it.each([
    ['text', { color: colors.text, minContrast: 4.5 }],
    ['text in the accent colour', { color: colors.accent, minContrast: 4.5 }],
    // Its contrast may be lower, because it can be over details of a picture, such as a flower.
    ['less important text', { color: colors.quiet, minContrast: 3.5 }],
  ])('%s can be read everywhere', (_, { color, minContrast }) => {
    const aboveTabs = { top: 0, bottom: TOP_OF_TABS };

    expect(findUnreadablePlaces(screen, aboveTabs, { color, minContrast })).toEqual([]);
  });

  it.each(Object.entries(colors.tab))('the icon of an %s tab can be seen', (_, iconColor) => {
    const smallScreen = renderBackground(theme, 90, 160); // without details that are smaller than an icon's lines
    const behindTabs = smallScreen.slice(Math.ceil(160 * TOP_OF_TABS));

    const contrasts = colorsIn(behindTabs).map((behind) => contrastOn(behind, iconColor));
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

/** The colours of a picture's pixels, row by row. Pixels of the same colour contain the same object. */
type Pixels = RGBColor[][];

/** Returns each colour once. A screen has 230,000 pixels, but only some 2,000 colours. */
const colorsIn = (pixels: Pixels) => [...new Set(pixels.flat())];

/** Renders a drawing. `show` returns the colour in which the app shows a pixel. */
function render(drawing: string, width: number, height: number, show: (pixel: RGBColor) => RGBColor): Pixels {
  const { pixels } = new Resvg(picture(width, height, drawing)).render();
  const shownColors = new Map<number, RGBColor>();
  const readPixel = (position: number) => {
    const code = pixels.readUIntBE(4 * position, 3); // red, green and blue, without the alpha that follows
    const color =
      shownColors.get(code) ?? show({ red: code >> 16, green: (code >> 8) & 255, blue: code & 255 });
    shownColors.set(code, color);
    return color;
  };
  return Array.from({ length: height }, (_row, y) =>
    Array.from({ length: width }, (_pixel, x) => readPixel(y * width + x)),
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
  const hidingColors = new Set(colorsIn(pixels).filter((behind) => contrastOn(behind, color) < minContrast));
  const places: string[] = [];
  for (
    let y = Math.ceil(pixels.length * top);
    y + LETTER.height <= pixels.length * bottom;
    y += LETTER.height
  )
    for (let x = 0; x + LETTER.width <= width; x += LETTER.width) {
      const behind = pixels.slice(y, y + LETTER.height).flatMap((row) => row.slice(x, x + LETTER.width));
      const hidden = behind.filter((pixel) => hidingColors.has(pixel));
      if (hidden.length > behind.length / 3) places.push(`${x}, ${y}`);
    }
  return places;
}

/** Returns the contrast between a text or icon, which may be translucent, and the colour behind it. */
const contrastOn = (behind: RGBColor, color: string) => getContrast(layColor(color, behind), behind);
