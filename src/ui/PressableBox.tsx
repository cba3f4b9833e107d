import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Box } from './Box';
import { PRESSED_OPACITY } from './motion';
import { Touchable, type TouchableProps } from './Touchable';

interface PressableBoxProps extends Omit<TouchableProps, 'style' | 'children' | 'reach'> {
  style?: StyleProp<ViewStyle>;
  /** Of the press area, so that its focus ring follows the card's corners. */
  areaStyle?: StyleProp<ViewStyle>;
  /** What is no control takes no touches: `pointerEvents: 'none'`. */
  children?: ReactNode;
}

/**
 * A card that can be pressed and holds controls of its own. Its press area lies behind the content:
 * inside another control the keyboard would press both, and a screen reader find only the outer one.
 */
export function PressableBox({ style, areaStyle, children, ...area }: PressableBoxProps) {
  const [pressed, setPressed] = useState(false);
  return (
    <Box style={[style, pressed && styles.pressed]}>
      <Touchable
        {...area}
        onPressIn={() => setPressed(true)}
        onPressOut={() => setPressed(false)}
        style={[StyleSheet.absoluteFill, styles.area, areaStyle]}
      />
      {children}
    </Box>
  );
}

const styles = StyleSheet.create({
  pressed: { opacity: PRESSED_OPACITY },
  area: { borderRadius: 16 },
});
