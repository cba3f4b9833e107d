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
  /** Where something lies over an edge, the ring for the keyboard keeps beside it. */
  ringStyle?: StyleProp<ViewStyle>;
  /** A button that stays pressed until the next press. */
  selected?: boolean;
  /** What it was pressed for is being done. */
  busy?: boolean;
}

/** A control at work takes no presses. It isn't disabled, which would take the focus from it. */
export const atWork: PressableProps = {
  disabled: undefined,
  'aria-disabled': true,
  'aria-busy': true,
  onPress: undefined,
  onLongPress: undefined,
};

/** Anything that can be pressed but is no button of its own look: a row, an icon, a text. */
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
      {...(busy && atWork)}
      accessibilityRole={accessibilityRole}
      // A hint that only repeats the name would be heard as an echo.
      accessibilityHint={accessibilityHint === rest.accessibilityLabel ? undefined : accessibilityHint}
      style={({ pressed }) => [reach > 0 && [styles.small, focusRing], style, pressed && styles.pressed]}
    >
      {reach > 0 && <TouchReach by={reach} />}
      {children}
      {/* Without content it lies under somebody else's, who draws the ring above that. */}
      {reach === 0 && children !== undefined && <RowFocusRing style={ringStyle} />}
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
