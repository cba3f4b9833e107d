import { type ReactNode, useRef } from 'react';
import {
  Animated,
  Easing,
  type GestureResponderEvent,
  Pressable,
  type StyleProp,
  StyleSheet,
  type ViewStyle,
} from 'react-native';
import { useFocusRing } from './focusRing';
import { EditEfectItemConstant, useNativeDriver } from './motion';
import { HitSlop } from './Touchable';

interface AnimatedIconProps {
  onPress?(event: GestureResponderEvent): void;
  /** The style of the pressable area, which isn't animated. */
  pressableStyle?: StyleProp<ViewStyle>;
  /** The style of the animated content. */
  containerStyle?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  selected?: boolean;
  /** How far the touch area extends beyond the edges of a small icon, in points. */
  reach?: number;
  children: ReactNode;
}

interface ShrinkingIconProps extends AnimatedIconProps {
  /** The size while the icon is pressed, as a share of its normal size. */
  pressedScale?: number;
  /** The lower this is, the more the icon bounces when it is released. */
  friction?: number;
}

/** An icon that shrinks while it is pressed. */
export function AnimatedIcon({ pressedScale = 0.7, friction, ...rest }: ShrinkingIconProps) {
  const scale = useRef(new Animated.Value(1)).current;
  const springTo = (toValue: number, options?: { friction?: number }) =>
    Animated.spring(scale, { toValue, useNativeDriver, ...options }).start();
  return (
    <PressableIcon
      {...rest}
      onPressIn={() => springTo(pressedScale)}
      onPressOut={() => springTo(1, { friction })}
      transform={[{ scale }]}
    />
  );
}

/**
 * An icon that shrinks and turns while it is pressed. The longer its `duration` in milliseconds, the further it turns.
 */
export function AnimatedScaleAndRotateIcon({
  duration = 500,
  ...rest
}: AnimatedIconProps & { duration?: number }) {
  const turn = useRef(new Animated.Value(0)).current;
  const scale = useRef(new Animated.Value(1)).current;
  const animate = (value: Animated.Value, toValue: number, easing: (at: number) => number) =>
    Animated.timing(value, { toValue, duration, easing, useNativeDriver });

  const press = () =>
    Animated.parallel([
      animate(turn, 1, Easing.linear),
      animate(scale, 0.7, Easing.inOut(Easing.cubic)),
    ]).start();
  const release = () =>
    Animated.parallel([turn, scale].map((value, to) => animate(value, to, Easing.out(Easing.cubic)))).start();

  const rotate = turn.interpolate({
    inputRange: [0, 1],
    outputRange: ['0deg', `${(duration * 360) / EditEfectItemConstant}deg`],
  });
  return (
    <PressableIcon {...rest} onPressIn={press} onPressOut={release} transform={[{ rotate }, { scale }]} />
  );
}

interface PressableIconProps extends AnimatedIconProps {
  onPressIn(): void;
  onPressOut(): void;
  transform: Animated.WithAnimatedObject<ViewStyle>['transform'];
}

function PressableIcon(props: PressableIconProps) {
  const { pressableStyle, containerStyle, selected, reach = 0, transform, children, ...rest } = props;
  const focusRing = useFocusRing();
  return (
    <Pressable
      {...rest}
      {...(selected !== undefined && { 'aria-pressed': selected })}
      accessibilityRole="button"
      style={[styles.area, focusRing, pressableStyle]}
    >
      {reach > 0 && <HitSlop by={reach} />}
      <Animated.View style={[styles.centred, containerStyle, { transform }]}>{children}</Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { borderRadius: 8 },
  centred: { alignItems: 'center', justifyContent: 'center' },
});
