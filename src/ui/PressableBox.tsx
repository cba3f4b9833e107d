import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Box } from './Box';
import { RowFocusRing } from './focusRing';
import { PRESSED_OPACITY } from './motion';
import { Touchable, type TouchableProps } from './Touchable';

interface PressableBoxProps extends Omit<TouchableProps, 'style' | 'children' | 'reach'> {
  style?: StyleProp<ViewStyle>;
  /** What is no control takes no touches: `pointerEvents: 'none'`. */
  children?: ReactNode;
}

/**
 * A card that can be pressed and holds controls of its own. Its press area lies behind the content:
 * inside another control the keyboard would press both, and a screen reader find only the outer one.
 */
export function PressableBox({ style, children, ...area }: PressableBoxProps) {
  const [pressed, setPressed] = useState(false);
  return (
    <Box style={[style, pressed && styles.pressed]}>
      <Touchable
        {...area}
        onPressIn={() => setPressed(true)}
        onPressOut={() => setPressed(false)}
        style={StyleSheet.absoluteFill}
      />
      {children}
      <RowFocusRing />
    </Box>
  );
}

const styles = StyleSheet.create({
  pressed: { opacity: PRESSED_OPACITY },
});
