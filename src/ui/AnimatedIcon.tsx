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
import { TouchReach } from './Touchable';

interface AnimatedIconProps {
  onPress?(event: GestureResponderEvent): void;
  /** Of the pressable area, which stands still. */
  pressableStyle?: StyleProp<ViewStyle>;
  /** Of what moves. */
  containerStyle?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  /** Of a switch between several: whether it is the chosen one. */
  selected?: boolean;
  /** Points by which the touch area reaches over the edges of a small icon. */
  reach?: number;
  children: ReactNode;
}

interface ShrinkingIconProps extends AnimatedIconProps {
  /** Of its size, while it is pressed. */
  pressedScale?: number;
  /** The less, the more it swings when it is let go. */
  friction?: number;
}

/** An icon that shrinks while it is pressed. */
export function AnimatedIcon({ pressedScale = 0.7, friction, ...rest }: ShrinkingIconProps) {
  const scale = useRef(new Animated.Value(1)).current;
  const springTo = (toValue: number, how?: { friction?: number }) =>
    Animated.spring(scale, { toValue, useNativeDriver, ...how }).start();
  return (
    <PressableIcon
      {...rest}
      onPressIn={() => springTo(pressedScale)}
      onPressOut={() => springTo(1, { friction })}
      transform={[{ scale }]}
    />
  );
}

/** An icon that shrinks and turns while it is pressed, the further the longer its `duration` in milliseconds. */
export function AnimatedScaleAndRotateIcon({
  duration = 500,
  ...rest
}: AnimatedIconProps & { duration?: number }) {
  const turn = useRef(new Animated.Value(0)).current;
  const scale = useRef(new Animated.Value(1)).current;
  const move = (value: Animated.Value, toValue: number, easing: (at: number) => number) =>
    Animated.timing(value, { toValue, duration, easing, useNativeDriver });

  const press = () =>
    Animated.parallel([move(turn, 1, Easing.linear), move(scale, 0.7, Easing.inOut(Easing.cubic))]).start();
  const release = () =>
    Animated.parallel([turn, scale].map((value, to) => move(value, to, Easing.out(Easing.cubic)))).start();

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
      {reach > 0 && <TouchReach by={reach} />}
      <Animated.View style={[styles.centred, containerStyle, { transform }]}>{children}</Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { borderRadius: 8 },
  centred: { alignItems: 'center', justifyContent: 'center' },
});
