import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../../src/core/colors/colors.ts';
import { getContrast, layColor } from '../../src/core/colors/contrast.ts';
import { makeReadable } from '../../src/core/themes/readableColors.ts';
import { type AppTheme, themes } from '../../src/core/themes/themes.ts';
import type { Landscape } from './landscapes.ts';
import { soundPictures } from './soundPictures.ts';
import { renderBackground, renderSoundCard } from './testing/renderGrounds.ts';

// The app shows texts and icons over pictures. They need enough contrast to the colours behind them.

describe.each(themes)('on the background picture of the theme $name', (theme) => {
  const colors = makeReadable(theme.colors); // as the app shows them

  it('text can be read everywhere', () => {
    expect(findUnreadablePlacesOnScreen(theme, { color: colors.text, minContrast: 4.5 })).toEqual([]);
  });

  it('text in the accent colour can be read everywhere', () => {
    expect(findUnreadablePlacesOnScreen(theme, { color: colors.accent, minContrast: 4.5 })).toEqual([]);
  });

  // Its contrast may be lower than 4.5, because it can be over details of a picture, such as a flower.
  it('less important text can be read everywhere', () => {
    expect(findUnreadablePlacesOnScreen(theme, { color: colors.quiet, minContrast: 3.5 })).toEqual([]);
  });

  it.each(Object.entries(colors.tab))('the icon of an %s tab can be seen', (_, iconColor) => {
    expect(getLowestContrastOnTabs(theme, iconColor)).toBeGreaterThanOrEqual(3);
  });
});

// Each nature sound has a picture with its name on it. Light themes show the picture by day, and dark themes by night.
const pictures = soundPictures.map(([draw, sound]) => ({ sound, draw }));
const defaultThemes = themes.filter((theme) => theme.isDefaultLightTheme || theme.isDefaultDarkTheme);
describe.each(defaultThemes)('in the theme $name, the name of a nature sound can be read', (theme) => {
  it.each(pictures)('on the picture of $sound', ({ draw }) => {
    expect(findUnreadablePlacesOfSoundName(theme, draw)).toEqual([]);
  });
});

/** Returns the places above the tabs where a text of this colour has too little contrast. */
function findUnreadablePlacesOnScreen(
  theme: AppTheme,
  { color, minContrast }: { color: string; minContrast: number },
): string[] {
  const screen = renderBackground(theme, 360, 640); // pixels
  const aboveTabs = { top: 0, bottom: 11 / 12 }; // the tabs fill the rest of the screen
  const hasEnoughContrast = (behind: RGBColor) => contrastOn(behind, color) >= minContrast;
  return screen.findUnreadablePlaces(aboveTabs, hasEnoughContrast);
}

/** Returns the places where the name of a nature sound has too little contrast to its picture. */
function findUnreadablePlacesOfSoundName(theme: AppTheme, drawPicture: Landscape): string[] {
  // How SoundCard.tsx shows the name. Change these values together with its styles.
  const place = { top: 0.77, bottom: 0.95 }; // 0 is the top of the picture, and 1 its bottom
  const color = `${theme.colors.text}E6`; // 90 % opaque

  const hasEnoughContrast = (behind: RGBColor) => contrastOn(behind, color) >= 4.5;
  return renderSoundCard(drawPicture, theme).findUnreadablePlaces(place, hasEnoughContrast);
}

/** Returns the lowest contrast between an icon and the colours of the picture behind the tabs. */
function getLowestContrastOnTabs(theme: AppTheme, iconColor: string): number {
  const screen = renderBackground(theme, 90, 160); // pixels, which are enough to compare colours
  const colorsBehind = screen.colorsIn({ top: 11 / 12, bottom: 1 });
  return Math.min(...colorsBehind.map((behind) => contrastOn(behind, iconColor)));
}

/** Returns the contrast between a text or icon, which may be translucent, and the colour behind it. */
const contrastOn = (behind: RGBColor, color: string) => getContrast(layColor(color, behind), behind);
