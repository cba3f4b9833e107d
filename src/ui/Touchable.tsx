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
  /** How far the touch area extends beyond the edges, in points. */
  reach?: number;
  /** Moves the edges of the focus ring, for controls that are partly covered. */
  ringStyle?: StyleProp<ViewStyle>;
  selected?: boolean;
  /** Whether the action that a press has started is still running. */
  busy?: boolean;
}

/** Props for a busy control. It ignores presses, but isn't `disabled`, because it would then lose the focus. */
export const busyProps: PressableProps = {
  disabled: undefined,
  'aria-disabled': true,
  'aria-busy': true,
  onPress: undefined,
  onLongPress: undefined,
};

/** A pressable for content that doesn't look like a button, such as a row, an icon or a text. */
export function Touchable({
  children,
  style,
  reach = 0,
  ringStyle,
  selected,
  busy,
  accessibilityRole = 'button',
  accessibilityHint,
  ...rest
}: TouchableProps) {
  const focusRing = useFocusRing();
  return (
    <Pressable
      {...rest}
      {...(selected !== undefined && { 'aria-pressed': selected })}
      {...(busy && busyProps)}
      accessibilityRole={accessibilityRole}
      // If the hint only repeats the name, screen readers would read it twice.
      accessibilityHint={accessibilityHint === rest.accessibilityLabel ? undefined : accessibilityHint}
      style={({ pressed }) => [reach > 0 && [styles.small, focusRing], style, pressed && styles.pressed]}
    >
      {reach > 0 && <HitSlop by={reach} />}
      {children}
      {/* A press area without children is behind other content, so its parent renders the focus ring in front. */}
      {reach === 0 && children !== undefined && <RowFocusRing style={ringStyle} />}
    </Pressable>
  );
}

/** Extends the touch area of the surrounding pressable in all directions, without affecting the layout. */
export const HitSlop = ({ by }: { by: number }) => (
  <View style={[StyleSheet.absoluteFill, { top: -by, bottom: -by, left: -by, right: -by }]} />
);

const styles = StyleSheet.create({
  small: { borderRadius: 8 },
  pressed: { opacity: PRESSED_OPACITY },
});
