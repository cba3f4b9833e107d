import { Animated, type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { readFontScale } from '#/platform/fontScale';
import { getFittingFontSize } from '#/ui/headlineSize';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

interface TabTitleProps {
  /** The titles of all tabs. All tabs have the same width. */
  titles: readonly string[];
  index: number;
  tabWidth: number;
  /** The position of the highlight, as a tab index. Animated while the highlight moves to the selected tab. */
  position: Animated.Value;
  style?: StyleProp<TextStyle>;
}

/** The space that a title leaves free on both sides together, in pixels. */
const HORIZONTAL_SPACE = 8;

/**
 * A highlight slides behind the title of the open tab. The title changes colour only when the highlight covers it
 * completely, because it would be unreadable otherwise. All titles have the same font size, which fits the longest one.
 */
export function TabTitle({ titles, index, tabWidth, position, style }: TabTitleProps) {
  const [, { quiet, button }] = useTheme(defaultStyleSheetFactory);
  const color = position.interpolate({
    inputRange: [index - 0.3, index - 0.2, index + 0.2, index + 0.3],
    outputRange: [quiet, button.text, button.text, quiet],
    extrapolate: 'clamp',
  });
  const { fontSize: usualSize = 16 } = StyleSheet.flatten(style) ?? {};
  const availableWidth = (tabWidth - HORIZONTAL_SPACE) / readFontScale();
  const fontSize = Math.min(...titles.map((title) => getFittingFontSize(title, availableWidth, usualSize)));
  return (
    <Animated.Text numberOfLines={1} style={[style, { color, fontSize }]}>
      {titles[index]}
    </Animated.Text>
  );
}
