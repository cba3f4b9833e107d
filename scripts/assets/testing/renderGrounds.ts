import type { RGBColor } from '../../../src/core/colors/colors.ts';
import { layColor } from '../../../src/core/colors/contrast.ts';
import type { AppTheme } from '../../../src/core/themes/themes.ts';
import { skins } from '../skins.ts';
import type { soundPictures } from '../soundPictures.ts';
import { type RenderedPicture, renderPicture } from './renderPicture.ts';

/** Renders what is behind the texts of a screen: the picture of the theme, below its translucent background colour. */
export function renderBackground({ backgroundImageUrl, colors }: AppTheme, width: number, height: number) {
  const fileName = backgroundImageUrl!.split('/').at(-1)!;
  // Skins are drawn 100 units wide.
  const drawing = skins[fileName]!((100 * height) / width);
  return changeColors(renderPicture(drawing, width, height), (pixel) => layColor(colors.background, pixel));
}

/** Renders what is behind the name of a nature sound: its translucent picture on a card. */
export function renderSoundCard(drawScene: (typeof soundPictures)[number][0], { colors, isDark }: AppTheme) {
  // These values must match the styles of SoundCard.tsx.
  const SIZE = 165;
  const OPACITY = 0.7;

  const card = layColor(colors.card, { red: 0, green: 0, blue: 0 }); // black only matters if the card is translucent
  return changeColors(renderPicture(drawScene(100, isDark), SIZE, SIZE), (pixel) => {
    const mix = (channel: keyof RGBColor) => OPACITY * pixel[channel] + (1 - OPACITY) * card[channel];
    return { red: mix('red'), green: mix('green'), blue: mix('blue') };
  });
}

const changeColors = (picture: RenderedPicture, change: (pixel: RGBColor) => RGBColor): RenderedPicture => ({
  colorsIn: (part) => picture.colorsIn(part).map(change),
  findUnreadablePlaces: (part, canBeSeenOn) =>
    picture.findUnreadablePlaces(part, (pixel) => canBeSeenOn(change(pixel))),
});
