import { Animated, type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { readFontScale } from '#/platform/fontScale';
import { lineSize } from '#/ui/headlineSize';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

interface TabTitleProps {
  /** Of all tabs, which are equally wide. */
  titles: readonly string[];
  index: number;
  tabWidth: number;
  /** Where the block in the theme's colour is, on its way to the selected tab. */
  position: Animated.Value;
  style?: StyleProp<TextStyle>;
}

/** What a tab leaves free at both sides of its name. */
const EDGES = 8;

/**
 * A tab's name, in the block's colour only while the block lies below the whole of it: beside it nobody
 * could read that. The longest name decides how large all are.
 */
export function TabTitle({ titles, index, tabWidth, position, style }: TabTitleProps) {
  const [, { quiet, button }] = useTheme(defaultStyleSheetFactory);
  const color = position.interpolate({
    inputRange: [index - 0.3, index - 0.2, index + 0.2, index + 0.3],
    outputRange: [quiet, button.text, button.text, quiet],
    extrapolate: 'clamp',
  });
  const { fontSize: usualSize = 16 } = StyleSheet.flatten(style) ?? {};
  const room = (tabWidth - EDGES) / readFontScale();
  const fontSize = Math.min(...titles.map((title) => lineSize(title, room, usualSize)));
  return (
    <Animated.Text numberOfLines={1} style={[style, { color, fontSize }]}>
      {titles[index]}
    </Animated.Text>
  );
}
