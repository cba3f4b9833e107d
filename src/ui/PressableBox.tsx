import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Box } from './Box';
import { RowFocusRing } from './focusRing';
import { PRESSED_OPACITY } from './motion';
import { Touchable, type TouchableProps } from './Touchable';

interface PressableBoxProps extends Omit<TouchableProps, 'style' | 'children' | 'reach'> {
  style?: StyleProp<ViewStyle>;
  /** Everything except controls needs `pointerEvents: 'none'`, or it would cover the card's press area. */
  children?: ReactNode;
}

/**
 * A card that can be pressed and contains other controls. Its press area is behind the content, not around it.
 * Otherwise, pressing Enter on a control would also press the card, and screen readers would only find the card.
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
