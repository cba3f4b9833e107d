import type { StyleProp, TextStyle } from 'react-native';
import { StyleSheet } from 'react-native-web';

const DEFAULT_FONT_SIZE = 16;

let scale: number | undefined;

/** The user's font scale: at 1.5, texts are 50% larger than usual. */
export const readFontScale = (): number => {
  scale ??= Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / DEFAULT_FONT_SIZE || 1;
  return scale;
};

export const getFontScale = async (): Promise<number> => readFontScale();

/**
 * Converts pixels to rem, so that the browser applies the user's font size. If the app enlarged the pixels instead,
 * Firefox's "Zoom text only" would enlarge them a second time.
 */
const toRem = (pixels: number) => `${pixels / DEFAULT_FONT_SIZE}rem` as unknown as number;

/** Scales a text style to the user's font size. Most browsers only scale texts that have no size of their own. */
export function toUserSize(style: StyleProp<TextStyle>): StyleProp<TextStyle> {
  if (readFontScale() === 1) return style;
  const { fontSize, lineHeight }: TextStyle = StyleSheet.flatten(style) ?? {};
  return [
    style,
    fontSize !== undefined && { fontSize: toRem(fontSize) },
    // Relative to the font size, since a browser's "Minimum font size" may enlarge the letters.
    lineHeight !== undefined && {
      lineHeight: fontSize ? (`${lineHeight / fontSize}` as unknown as number) : toRem(lineHeight),
    },
  ];
}
