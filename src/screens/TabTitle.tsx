import { Animated, type StyleProp, type TextStyle } from 'react-native';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

interface TabTitleProps {
  title: string;
  index: number;
  /** Where the block in the theme's colour is, on its way to the selected tab. */
  position: Animated.Value;
  style?: StyleProp<TextStyle>;
}

/** A tab's name, which can be read both on the block and beside it: it changes its colour as the block passes. */
export function TabTitle({ title, index, position, style }: TabTitleProps) {
  const [, { disabled, button }] = useTheme(defaultStyleSheetFactory);
  const color = position.interpolate({
    inputRange: [index - 0.6, index - 0.4, index + 0.4, index + 0.6],
    outputRange: [disabled, button.text, button.text, disabled],
    extrapolate: 'clamp',
  });
  return (
    <Animated.Text numberOfLines={1} style={[style, { color }]}>
      {title}
    </Animated.Text>
  );
}
