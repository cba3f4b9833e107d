import type { StyleProp, TextStyle } from 'react-native';
import { StyleSheet } from 'react-native-web';

const ORDINARY_SIZE = 16;

let scale: number | undefined;

/** How much larger than usual the user wants texts: 1.5 is half as large again. */
export const readFontScale = (): number => {
  scale ??= Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / ORDINARY_SIZE || 1;
  return scale;
};

export const getFontScale = async (): Promise<number> => readFontScale();

/**
 * The browser counts the user's size itself: with Firefox's "Zoom text only" it enlarges pixels as well, and a factor
 * of our own would come on top.
 */
const toRem = (pixels: number) => `${pixels / ORDINARY_SIZE}rem` as unknown as number;

/** A text in the size that the user wants; most browsers by themselves enlarge only what names no size. */
export function toUserSize(style: StyleProp<TextStyle>): StyleProp<TextStyle> {
  if (readFontScale() === 1) return style;
  const { fontSize, lineHeight }: TextStyle = StyleSheet.flatten(style) ?? {};
  return [
    style,
    fontSize !== undefined && { fontSize: toRem(fontSize) },
    // As a share of the letters: with a "Minimum font size" a browser draws them larger than it is told.
    lineHeight !== undefined && {
      lineHeight: fontSize ? (`${lineHeight / fontSize}` as unknown as number) : toRem(lineHeight),
    },
  ];
}
