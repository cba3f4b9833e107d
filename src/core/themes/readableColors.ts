import type { RGBColor } from '../colors/colors';
import { rgbToHex } from '../colors/colorTexts';
import { getContrast, layColor } from '../colors/contrast';
import type { Color, ThemeColors } from './themes';

/** What it takes to be read: 4.5 for texts, 3 for drawings. Light is only to be seen, and keeps its colour. */
const FOR_TEXTS = 4.5;
const FOR_DRAWINGS = 3;
const FOR_LIGHT = 1.5;

/**
 * A theme's colours as components get them. Whatever texts and lines are drawn in can be read on the
 * theme's cards and background, but for `disabled`, the grey of what can't be used. `primary`, `red` and
 * `green` are made to lie under them.
 */
export interface ReadableColors extends ThemeColors {
  /** Of what is chosen, or can be pressed. */
  accent: Color;
  /** Of what stands back: notes, hints, what is still empty. */
  quiet: Color;
  /** Of what can't be undone, or has gone wrong. */
  danger: Color;
  /** Of what may start. */
  success: Color;
  /** The second colour of a drawing on a card whose lines have the colour of texts. */
  tone: Color;
  /** What draws a lamp's light on a card: the light itself, or as much stronger as it takes to be seen. */
  drawLight(light: Color | undefined): Color | undefined;
}

/** By so much the picture of a theme comes closer to the colour of texts, in places. */
const SHADE = '1F';

const BLACK: RGBColor = { red: 0, green: 0, blue: 0 };

const known = new WeakMap<ThemeColors, ReadableColors>();

/** Works a theme out once, when it is first drawn. */
export function makeReadable(theme: ThemeColors): ReadableColors {
  const colors = known.get(theme) ?? workOut(theme);
  known.set(theme, colors);
  return colors;
}

/** By red and green alone: yellow lines are lost on white, while blue ones show on a dark card. */
const isSeen = (light: RGBColor, card: RGBColor) =>
  Math.max(Math.abs(light.red - card.red), Math.abs(light.green - card.green)) > 36;

function workOut(theme: ThemeColors): ReadableColors {
  const background = layColor(theme.background, layColor(theme.backgroundSecondary, BLACK));
  const cards = [theme.card, theme.cardSecondary].map((card) => layColor(card, background));
  const everywhere = [background, layColor(theme.text + SHADE, background), ...cards];

  const isReadable = (color: Color, contrast: number, grounds: readonly RGBColor[]) =>
    grounds.every((ground) => getContrast(layColor(color, ground), ground) >= contrast);

  const orText = (color: Color, grounds = everywhere) =>
    isReadable(color, FOR_TEXTS, grounds) ? color : theme.text;

  /** Keeps as much of a colour as can be read, where the colour itself says something. */
  const towardsText = (color: Color, contrast = FOR_TEXTS, grounds = everywhere) => {
    const start = layColor(color, background);
    for (let alpha = 0; alpha < 255; alpha += 15) {
      const mixed = rgbToHex(layColor(theme.text + alpha.toString(16).padStart(2, '0'), start), theme.text);
      if (isReadable(mixed, contrast, grounds)) return alpha === 0 ? color : mixed;
    }
    return theme.text;
  };

  return {
    ...theme,
    accent: orText(theme.accent),
    quiet: towardsText(theme.disabled),
    danger: towardsText(theme.error),
    success: towardsText(theme.green),
    tone: towardsText(theme.accent, FOR_DRAWINGS, cards),
    drawLight: (light) =>
      !light || cards.every((card) => isSeen(layColor(light, card), card))
        ? light
        : towardsText(light, FOR_LIGHT, cards),
    button: { ...theme.button, outline: orText(theme.button.outline) },
    tab: {
      active: orText(theme.tab.active, [background]),
      inactive: towardsText(theme.tab.inactive, FOR_DRAWINGS),
    },
    icon: { ...theme.icon, border: towardsText(theme.icon.border, FOR_DRAWINGS, cards) },
  };
}
