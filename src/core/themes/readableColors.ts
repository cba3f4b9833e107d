import type { RGBColor } from '../colors/colors';
import { rgbToHex } from '../colors/colorTexts';
import { getContrast, layColor } from '../colors/contrast';
import type { Color, ThemeColors } from './themes';

/**
 * The minimum contrast of texts, drawings and the light of lamps. The light only has to be visible: more contrast would
 * change its colour too much.
 */
const TEXT_CONTRAST = 4.5;
const DRAWING_CONTRAST = 3;
const LIGHT_CONTRAST = 1.5;

/**
 * A theme's colours, adjusted for components. Texts and lines are readable on the theme's cards and background in all
 * colours except `disabled`, the grey of controls that can't be used. `primary`, `red` and `green` are only for
 * backgrounds.
 */
export interface ReadableColors extends ThemeColors {
  /** For elements that are selected or can be pressed. */
  accent: Color;
  /** For less important texts: notes, hints, and fields that are still empty. */
  quiet: Color;
  /** For errors, and for actions that can't be undone. */
  danger: Color;
  /** For actions that start something. */
  success: Color;
  /** The second colour of drawings on cards. The first is the text colour. */
  tone: Color;
  /**
   * Returns the colour for drawing a lamp's light on a card: the light's own colour, or a stronger one if that couldn't
   * be seen.
   */
  drawLight(light: Color | undefined): Color | undefined;
}

/**
 * Texts also have to be readable on a theme's background picture. Its worst parts look like the background colour with
 * a layer of the text colour over it. This is the hexadecimal alpha value of that layer.
 */
const PICTURE_ALPHA = '1F';

const BLACK: RGBColor = { red: 0, green: 0, blue: 0 };

const cache = new WeakMap<ThemeColors, ReadableColors>();

export function makeReadable(theme: ThemeColors): ReadableColors {
  const colors = cache.get(theme) ?? calculateColors(theme);
  cache.set(theme, colors);
  return colors;
}

/**
 * Whether light is visible on a card. Differences in blue don't count, since they are hard to see, like yellow on
 * white. Blue light still counts as visible on dark cards, because these contain enough red or green.
 */
const isVisible = (light: RGBColor, card: RGBColor) =>
  Math.max(Math.abs(light.red - card.red), Math.abs(light.green - card.green)) > 36;

function calculateColors(theme: ThemeColors): ReadableColors {
  const background = layColor(theme.background, layColor(theme.backgroundSecondary, BLACK));
  const cards = [theme.card, theme.cardSecondary].map((card) => layColor(card, background));
  const everywhere = [background, layColor(theme.text + PICTURE_ALPHA, background), ...cards];

  const isReadable = (color: Color, contrast: number, grounds: readonly RGBColor[]) =>
    grounds.every((ground) => getContrast(layColor(color, ground), ground) >= contrast);

  const orTextColor = (color: Color, grounds = everywhere) =>
    isReadable(color, TEXT_CONTRAST, grounds) ? color : theme.text;

  /** Mixes a colour with the text colour until it is readable, so that colours with a meaning stay recognisable. */
  const mixUntilReadable = (color: Color, contrast = TEXT_CONTRAST, grounds = everywhere) => {
    const start = layColor(color, background);
    for (let alpha = 0; alpha < 255; alpha += 15) {
      const mixed = rgbToHex(layColor(theme.text + alpha.toString(16).padStart(2, '0'), start), theme.text);
      if (isReadable(mixed, contrast, grounds)) return alpha === 0 ? color : mixed;
    }
    return theme.text;
  };

  return {
    ...theme,
    accent: orTextColor(theme.accent),
    quiet: mixUntilReadable(theme.disabled),
    danger: mixUntilReadable(theme.error),
    success: mixUntilReadable(theme.green),
    tone: mixUntilReadable(theme.accent, DRAWING_CONTRAST, cards),
    drawLight: (light) =>
      !light || cards.every((card) => isVisible(layColor(light, card), card))
        ? light
        : mixUntilReadable(light, LIGHT_CONTRAST, cards),
    button: { ...theme.button, outline: orTextColor(theme.button.outline) },
    tab: {
      active: orTextColor(theme.tab.active, [background]),
      inactive: mixUntilReadable(theme.tab.inactive, DRAWING_CONTRAST),
    },
    icon: { ...theme.icon, border: mixUntilReadable(theme.icon.border, DRAWING_CONTRAST, cards) },
  };
}
