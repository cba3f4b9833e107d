import {
  type AccessibilityRole,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { RowFocusRing, useFocusRing } from './focusRing';
import { PRESSED_OPACITY } from './motion';

export interface TouchableProps extends Omit<PressableProps, 'style' | 'children'> {
  children?: React.ReactNode;
  style?: StyleProp<ViewStyle>;
  accessibilityRole?: AccessibilityRole;
  /** Points by which the touch area reaches over the edges, so that small controls are easy to hit. */
  reach?: number;
  /** A button that stays pressed until the next press. */
  selected?: boolean;
}

/** Anything that can be pressed but is no button of its own look: a row, an icon, a text. */
export function Touchable({
  children,
  style,
  reach = 0,
  selected,
  accessibilityRole = 'button',
  ...rest
}: TouchableProps) {
  const focusRing = useFocusRing();
  return (
    <Pressable
      {...rest}
      {...(selected !== undefined && { 'aria-pressed': selected })}
      accessibilityRole={accessibilityRole}
      style={({ pressed }) => [reach > 0 && [styles.small, focusRing], style, pressed && styles.pressed]}
    >
      {reach > 0 && <TouchReach by={reach} />}
      {children}
      {reach === 0 && <RowFocusRing />}
    </Pressable>
  );
}

/** Widens the touch area of the pressable around it without taking room in the layout. */
export const TouchReach = ({ by }: { by: number }) => (
  <View style={[StyleSheet.absoluteFill, { top: -by, bottom: -by, left: -by, right: -by }]} />
);

const styles = StyleSheet.create({
  small: { borderRadius: 8 },
  pressed: { opacity: PRESSED_OPACITY },
});
