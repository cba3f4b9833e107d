import { Resvg } from '@resvg/resvg-js';
import { expect, it } from 'vitest';
import type { RGBColor } from '../../src/core/colors/colors.ts';
import { getContrast, layColor } from '../../src/core/colors/contrast.ts';
import { makeReadable } from '../../src/core/themes/readableColors.ts';
import { themes } from '../../src/core/themes/themes.ts';
import { picture } from './drawing.ts';
import { skins } from './skins.ts';
import { soundPictures } from './soundPictures.ts';

const BLACK = { red: 0, green: 0, blue: 0 };
/** The size of a letter on a phone, in pixels. */
const LETTER = { width: 8, height: 12 };

/** Returns the places where more than a third of a letter would be hard to see against the picture. */
function findHidingPlaces(
  drawing: string,
  [width, height]: [number, number],
  [top, bottom]: [number, number],
  isHidden: (ground: RGBColor) => boolean,
): string[] {
  const { pixels } = new Resvg(picture(width, height, drawing)).render();
  const hides = (x: number, y: number) => {
    const [red = 0, green = 0, blue = 0] = pixels.subarray(4 * (y * width + x));
    return isHidden({ red, green, blue });
  };
  const places: string[] = [];
  for (let y = Math.ceil(height * top); y + LETTER.height <= height * bottom; y += LETTER.height)
    for (let x = 0; x + LETTER.width <= width; x += LETTER.width) {
      let hidden = 0;
      for (let at = 0; at < LETTER.width * LETTER.height; at++)
        if (hides(x + (at % LETTER.width), y + Math.floor(at / LETTER.width))) hidden++;
      if (hidden > (LETTER.width * LETTER.height) / 3) places.push(`${x}, ${y}`);
    }
  return places;
}

it.each(themes)('text is readable everywhere on the picture of $name', ({ backgroundImageUrl, colors }) => {
  const drawing = skins[backgroundImageUrl!.split('/').at(-1)!]!((100 * 640) / 360);
  const { text, accent, quiet } = makeReadable(colors);
  // Secondary text may have less contrast, for example over a flower or a pumpkin.
  for (const [name, color, contrast] of [
    ['text', text, 4.5],
    ['accent', accent, 4.5],
    ['quiet', quiet, 3.5],
  ] as const) {
    const ink = layColor(color, BLACK);
    const places = findHidingPlaces(
      drawing,
      [360, 640],
      [0, 11 / 12],
      (pixel) => getContrast(ink, layColor(colors.background, pixel)) < contrast,
    );
    expect(places, name).toEqual([]);
  }
});

it.each(themes)('the tabs stand out from the picture of $name', ({ backgroundImageUrl, colors }) => {
  const [width, height] = [90, 160];
  const drawing = skins[backgroundImageUrl!.split('/').at(-1)!]!((100 * height) / width);
  const { pixels } = new Resvg(picture(width, height, drawing)).render();
  const { tab } = makeReadable(colors);
  let weakest = 21;
  for (let at = 4 * width * Math.ceil((height * 11) / 12); at < pixels.length; at += 4) {
    const [red = 0, green = 0, blue = 0] = pixels.subarray(at);
    const ground = layColor(colors.background, { red, green, blue });
    for (const color of Object.values(tab))
      weakest = Math.min(weakest, getContrast(layColor(color, ground), ground));
  }
  expect(weakest).toBeGreaterThanOrEqual(3);
});

it.each(soundPictures)('the name of a sound is readable on its picture: %o %s', (scene) => {
  for (const night of [false, true]) {
    const { colors } = themes.find(({ isDark }) => isDark === night)!;
    const card = layColor(colors.card, BLACK);
    const places = findHidingPlaces(scene(100, night), [165, 165], [0.77, 0.95], (pixel) => {
      // The picture is translucent, so the card's colour shows through.
      const mix = (channel: keyof RGBColor) => 0.7 * pixel[channel] + 0.3 * card[channel];
      const ground = { red: mix('red'), green: mix('green'), blue: mix('blue') };
      return getContrast(layColor(`${colors.text}E6`, ground), ground) < 4.5;
    });
    expect(places, night ? 'at night' : 'by day').toEqual([]);
  }
});
