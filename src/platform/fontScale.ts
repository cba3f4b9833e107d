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

/** A text in the size that the user wants; the browser itself enlarges only what names no size. */
export function toUserSize(style: StyleProp<TextStyle>): StyleProp<TextStyle> {
  const factor = readFontScale();
  if (factor === 1) return style;
  const { fontSize, lineHeight }: TextStyle = StyleSheet.flatten(style) ?? {};
  return [
    style,
    fontSize !== undefined && { fontSize: fontSize * factor },
    lineHeight !== undefined && { lineHeight: lineHeight * factor },
  ];
}
