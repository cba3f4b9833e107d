import { Animated, type StyleProp, type TextStyle } from 'react-native';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

interface TabTitleProps {
  title: string;
  index: number;
  /** Where the block in the theme's colour is, on its way to the selected tab. */
  position: Animated.Value;
  style?: StyleProp<TextStyle>;
}

/** A tab's name, in the block's colour only while the block lies below the whole of it: beside it nobody could read that. */
export function TabTitle({ title, index, position, style }: TabTitleProps) {
  const [, { disabled, button }] = useTheme(defaultStyleSheetFactory);
  const color = position.interpolate({
    inputRange: [index - 0.3, index - 0.2, index + 0.2, index + 0.3],
    outputRange: [disabled, button.text, button.text, disabled],
    extrapolate: 'clamp',
  });
  return (
    <Animated.Text numberOfLines={1} style={[style, { color }]}>
      {title}
    </Animated.Text>
  );
}
