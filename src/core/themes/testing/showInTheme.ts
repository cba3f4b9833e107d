import type { RGBColor } from '#/core/colors/colors';
import { getContrast, layColor } from '#/core/colors/contrast';
import { makeReadable } from '../readableColors';
import type { Color, ThemeColors } from '../themes';

const BLACK = { red: 0, green: 0, blue: 0 };

/** Returns the colours in which the app shows its elements, and how well they can be seen. */
export function showInTheme(theme: ThemeColors) {
  const colors = makeReadable(theme);

  // Backgrounds and cards can be half transparent, so each is mixed with what is behind it.
  const background = layColor(colors.background, layColor(colors.backgroundSecondary, BLACK));
  const cards = [layColor(colors.card, background), layColor(colors.cardSecondary, background)];

  return {
    texts: {
      normal: colors.text,
      selected: colors.accent,
      'less important': colors.quiet,
      dangerous: colors.danger,
      successful: colors.success,
      outlined: colors.button.outline,
    },
    tabs: colors.tab,
    drawings: colors.tone,
    iconBorders: colors.icon.border,
    /** Returns the colour in which a lamp's light is drawn on cards. */
    drawLight: (light: Color) => colors.drawLight(light)!,

    getContrastOnBackground: (color: Color) => getLowestContrast(color, [background]),
    /** Returns the contrast on the card where the colour is hardest to see. */
    getContrastOnCards: (color: Color) => getLowestContrast(color, cards),
  };
}

const getLowestContrast = (color: Color, grounds: RGBColor[]) =>
  Math.min(...grounds.map((ground) => getContrast(layColor(color, ground), ground)));
