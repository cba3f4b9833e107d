import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../../src/core/colors/colors.ts';
import { getContrast, layColor } from '../../src/core/colors/contrast.ts';
import { makeReadable } from '../../src/core/themes/readableColors.ts';
import { type AppTheme, themes } from '../../src/core/themes/themes.ts';
import { skins } from './skins.ts';
import { soundPictures } from './soundPictures.ts';
import { findHidingPlaces, renderPicture } from './testing/renderPicture.ts';

const BLACK = { red: 0, green: 0, blue: 0 };

/** The contrast that texts need. */
const READABLE = 4.5;
/** Secondary text may have less contrast, for example over a flower or a pumpkin. */
const READABLE_IN_MOST_PLACES = 3.5;
/** The contrast that icons need. */
const VISIBLE = 3;

/** The tabs cover the lowest part of a skin's picture. */
const TABS_START = 11 / 12;

describe.each(themes)('on the picture of the skin $name', (theme) => {
  const { text, accent, quiet, tab } = makeReadable(theme.colors);

  it.each([
    ['text', { color: text, contrast: READABLE }],
    ['accents', { color: accent, contrast: READABLE }],
    ['secondary text', { color: quiet, contrast: READABLE_IN_MOST_PLACES }],
  ])('%s can be read everywhere', (_what, { color, contrast }) => {
    const ink = layColor(color, BLACK);
    const picture = renderSkin(theme, 360, 640);

    const hidingPlaces = findHidingPlaces(
      picture,
      { top: 0, bottom: TABS_START },
      (pixel) => getContrast(ink, layColor(theme.colors.background, pixel)) < contrast,
    );

    expect(hidingPlaces).toEqual([]);
  });

  it('the tabs stand out', () => {
    const picture = renderSkin(theme, 90, 160);
    let weakest = Number.POSITIVE_INFINITY;

    for (let y = Math.ceil(picture.height * TABS_START); y < picture.height; y++)
      for (let x = 0; x < picture.width; x++) {
        const ground = layColor(theme.colors.background, picture.colorAt(x, y));
        for (const color of Object.values(tab))
          weakest = Math.min(weakest, getContrast(layColor(color, ground), ground));
      }

    expect(weakest).toBeGreaterThanOrEqual(VISIBLE);
  });
});

describe.each(soundPictures)('on the picture of a nature sound', (drawScene, dayName, nightName) => {
  it.each([
    [dayName, { isNight: false }],
    [nightName, { isNight: true }],
  ])('the name of the sound can be read: %s', (_picture, { isNight }) => {
    const { colors } = themes.find(({ isDark }) => isDark === isNight)!;
    const card = layColor(colors.card, BLACK);
    // The picture is translucent, so the card's colour shows through.
    const blendWithCard = (pixel: RGBColor): RGBColor => ({
      red: 0.7 * pixel.red + 0.3 * card.red,
      green: 0.7 * pixel.green + 0.3 * card.green,
      blue: 0.7 * pixel.blue + 0.3 * card.blue,
    });

    const hidingPlaces = findHidingPlaces(
      renderPicture(drawScene(100, isNight), 165, 165),
      { top: 0.77, bottom: 0.95 },
      (pixel) => {
        const ground = blendWithCard(pixel);
        return getContrast(layColor(`${colors.text}E6`, ground), ground) < READABLE;
      },
    );

    expect(hidingPlaces).toEqual([]);
  });
});

function renderSkin({ backgroundImageUrl }: AppTheme, width: number, height: number) {
  const fileName = backgroundImageUrl!.split('/').at(-1)!;
  // Skins are drawn 100 units wide.
  const drawing = skins[fileName]!((100 * height) / width);
  return renderPicture(drawing, width, height);
}
