import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../../src/core/colors/colors.ts';
import { getContrast, layColor } from '../../src/core/colors/contrast.ts';
import { makeReadable } from '../../src/core/themes/readableColors.ts';
import { themes } from '../../src/core/themes/themes.ts';
import { soundPictures } from './soundPictures.ts';
import { renderBackground, renderSoundCard } from './testing/renderGrounds.ts';

// The app shows texts and icons over pictures. These tests measure their contrast to the colours behind them.

/** The contrast that texts need. */
const READABLE = 4.5;
/** The contrast that secondary text needs. It is lower, because the text may be over a flower in the picture, for example. */
const READABLE_AS_SECONDARY_TEXT = 3.5;
/** The contrast that icons need. */
const VISIBLE = 3;

describe.each(themes)('on the background picture of the theme $name', (theme) => {
  const colors = makeReadable(theme.colors); // as the app shows them
  // The tabs cover the lowest twelfth of the screen. These are shares of its height.
  const TABS = { top: 11 / 12, bottom: 1 };
  const ABOVE_TABS = { top: 0, bottom: 11 / 12 };

  it.each([
    ['text', { color: colors.text, contrast: READABLE }],
    ['accents', { color: colors.accent, contrast: READABLE }],
    ['secondary text', { color: colors.quiet, contrast: READABLE_AS_SECONDARY_TEXT }],
  ])('%s can be read everywhere', (_what, { color, contrast }) => {
    const screen = renderBackground(theme, 360, 640); // as large as a phone, so that each checked place has the size of a letter

    const isReadableOn = (colorBehind: RGBColor) => contrastOn(colorBehind, color) >= contrast;
    expect(screen.findUnreadablePlaces(ABOVE_TABS, isReadableOn)).toEqual([]);
  });

  it('the icons of the tabs can be seen', () => {
    const smallScreen = renderBackground(theme, 90, 160); // faster, and enough for the colours
    const colorsBehind = smallScreen.colorsIn(TABS);

    for (const icon of Object.values(colors.tab)) {
      const contrasts = colorsBehind.map((colorBehind) => contrastOn(colorBehind, icon));
      expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(VISIBLE);
    }
  });
});

// Each nature sound has a picture, which shows the same scene by day in light themes, and by night in dark ones.
const defaultThemes = themes.filter((theme) => theme.isDefaultLightTheme || theme.isDefaultDarkTheme);
describe.each(defaultThemes)(
  'in the theme $name, the picture of a nature sound leaves its name readable',
  (theme) => {
    for (const [drawScene, sound] of soundPictures)
      it(sound, () => {
        const card = renderSoundCard(drawScene, theme);

        const NAME = { top: 0.77, bottom: 0.95 }; // near the lower edge of the card
        const nameColor = `${theme.colors.text}E6`; // 90 % opaque, which must match the title's style in SoundCard.tsx
        const isReadableOn = (colorBehind: RGBColor) => contrastOn(colorBehind, nameColor) >= READABLE;
        expect(card.findUnreadablePlaces(NAME, isReadableOn)).toEqual([]);
      });
  },
);

/** Returns the contrast between a text or icon, which may be translucent, and the colour behind it. */
const contrastOn = (colorBehind: RGBColor, color: string) =>
  getContrast(layColor(color, colorBehind), colorBehind);
