import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../../src/core/colors/colors.ts';
import { getContrast, layColor } from '../../src/core/colors/contrast.ts';
import { makeReadable } from '../../src/core/themes/readableColors.ts';
import { themes } from '../../src/core/themes/themes.ts';
import { soundPictures } from './soundPictures.ts';
import { renderSkin, renderSoundCard } from './testing/renderGrounds.ts';

// The app shows texts and icons over pictures. These tests measure their contrast to the colours behind them.

/** The contrast that texts need. */
const READABLE = 4.5;
/** Secondary text may have less contrast, for example over a flower in the picture. */
const READABLE_IN_MOST_PLACES = 3.5;
/** The contrast that icons need. */
const VISIBLE = 3;

// A skin is a theme with a background picture.
describe.each(themes)('on the picture of the skin $name', (theme) => {
  const { text, accent, quiet: secondaryText, tab: tabIcons } = makeReadable(theme.colors);
  /** The tabs cover the lowest twelfth of the screen. */
  const TABS = { top: 11 / 12, bottom: 1 };
  const ABOVE_TABS = { top: 0, bottom: 11 / 12 };

  it.each([
    ['text', { color: text, contrast: READABLE }],
    ['accents', { color: accent, contrast: READABLE }],
    ['secondary text', { color: secondaryText, contrast: READABLE_IN_MOST_PLACES }],
  ])('%s can be read everywhere', (_what, { color, contrast }) => {
    const screen = renderSkin(theme, 360, 640);

    const isReadableOn = (ground: RGBColor) => contrastOn(ground, color) >= contrast;
    expect(screen.findUnreadablePlaces(ABOVE_TABS, isReadableOn)).toEqual([]);
  });

  it('the icons of the tabs can be seen', () => {
    const grounds = renderSkin(theme, 90, 160).colorsIn(TABS);

    for (const icon of Object.values(tabIcons)) {
      const contrasts = grounds.map((ground) => contrastOn(ground, icon));
      expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(VISIBLE);
    }
  });
});

describe('the name of a nature sound can be read on its picture', () => {
  const lightTheme = themes.find(({ isDark }) => !isDark)!;
  const darkTheme = themes.find(({ isDark }) => isDark)!;
  const pictures = soundPictures.flatMap(([drawScene, dayPicture, nightPicture]) => [
    { picture: dayPicture, drawScene, theme: lightTheme },
    { picture: nightPicture, drawScene, theme: darkTheme },
  ]);

  it.each(pictures)('$picture', ({ drawScene, theme }) => {
    const card = renderSoundCard(drawScene, theme);

    const NAME = { top: 0.77, bottom: 0.95 }; // near the lower edge of the card
    const nameColor = `${theme.colors.text}E6`; // 90 % opaque, as in SoundCard.tsx
    const isReadableOn = (ground: RGBColor) => contrastOn(ground, nameColor) >= READABLE;
    expect(card.findUnreadablePlaces(NAME, isReadableOn)).toEqual([]);
  });
});

/** Returns the contrast between a text or icon, which may be translucent, and the ground below it. */
const contrastOn = (ground: RGBColor, color: string) => getContrast(layColor(color, ground), ground);
