import { type ReactNode, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  Animated,
  Easing,
  type GestureResponderEvent,
  Image,
  PanResponder,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { clamp } from '#/core/numbers';
import { handlesSidewaysDrags } from './gestures';
import { useNativeDriver } from './motion';
import { Touchable } from './Touchable';

export interface SwipeoutButton {
  /** What a screen reader calls it. */
  label?: string;
  onPress(event: GestureResponderEvent): void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  /** Address of a picture in place of the children. */
  iconUri?: string;
}

interface SwipeoutProps {
  children?: ReactNode;
  rightButtons?: SwipeoutButton[];
  leftButtons?: SwipeoutButton[];
  /** Something else is being done with the row: a finger does not slide it. */
  isLocked?: boolean;
  style?: StyleProp<ViewStyle>;
  containerStyle?: StyleProp<ViewStyle>;
}

/** The row stops so far over its buttons that none of the ground shows at its round corners. */
const ROW_CORNER = 6;

type Side = 'left' | 'right';

/** Buttons reach by their margin to the left, under the row or out of sight. */
function inSight(side: Side, style: StyleProp<ViewStyle>): ViewStyle {
  const hidden = -Number(StyleSheet.flatten([styles.button, style]).marginLeft);
  return side === 'left' ? { left: hidden, right: ROW_CORNER } : { left: hidden + ROW_CORNER };
}

/** A row that slides aside to reveal buttons, under a finger or when the keyboard reaches them. */
export function Swipeout({
  children,
  rightButtons = [],
  leftButtons = [],
  isLocked = false,
  style,
  containerStyle,
}: SwipeoutProps) {
  const { t } = useTranslation();
  const offset = useRef(new Animated.Value(0)).current;
  const widths = useRef<Record<Side, number>>({ left: 0, right: 0 }).current;
  const resting = useRef(0);
  const opened = useRef<Side>(null);
  const [isDragged, setIsDragged] = useState(false);
  const locked = useRef(isLocked);
  locked.current = isLocked;

  const slideTo = (toValue: number) => {
    resting.current = toValue;
    Animated.timing(offset, {
      toValue,
      duration: 200,
      easing: Easing.out(Easing.cubic),
      useNativeDriver,
    }).start();
  };
  const open = (side: Side) => {
    opened.current = side;
    slideTo(side === 'left' ? widths.left : -widths.right);
  };
  const close = () => {
    opened.current = null;
    slideTo(0);
  };

  /** At rest the buttons would show at the row's round corners. */
  const shown = (side: Side) =>
    offset.interpolate({
      inputRange: [-1, 0, 1],
      outputRange: side === 'left' ? [0, 0, 1] : [1, 0, 0],
      extrapolate: 'clamp',
    });

  const drag = useRef(
    PanResponder.create({
      onMoveShouldSetPanResponder: (_, { dx, dy }) =>
        !locked.current && Math.abs(dx) > 8 && Math.abs(dx) > 2 * Math.abs(dy),
      onPanResponderTerminationRequest: () => false,
      // Until the finger is lifted the row takes no presses, or the drag would end in one.
      onPanResponderGrant: () => setIsDragged(true),
      onPanResponderMove: (_, { dx }) =>
        offset.setValue(clamp(resting.current + dx, -widths.right, widths.left)),
      onPanResponderRelease: (_, { dx, vx }) => {
        setIsDragged(false);
        const end = resting.current + dx + vx * 100;
        if (end > widths.left / 2 && widths.left > 0) open('left');
        else if (end < -widths.right / 2 && widths.right > 0) open('right');
        else close();
      },
      // The window has lost the focus, for instance.
      onPanResponderTerminate: () => {
        setIsDragged(false);
        slideTo(resting.current);
      },
    }),
  ).current;

  const buttonsOf = (side: Side, buttons: SwipeoutButton[]) =>
    buttons.length > 0 && (
      <Animated.View
        style={[styles.buttons, side === 'left' ? styles.atLeft : styles.atRight, { opacity: shown(side) }]}
        onLayout={({ nativeEvent }) => {
          widths[side] = Math.max(0, nativeEvent.layout.width - ROW_CORNER);
          if (opened.current === side) open(side);
        }}
      >
        {buttons.map((button, index) => (
          <Touchable
            key={index}
            accessibilityLabel={button.label ?? t('spoken:icon')}
            accessibilityHint={t('spoken:swipeout_button')}
            style={[styles.button, button.style]}
            ringStyle={inSight(side, button.style)}
            onFocus={() => open(side)}
            onBlur={close}
            onPress={(event) => {
              close();
              button.onPress(event);
            }}
          >
            {button.iconUri ? (
              <Image source={{ uri: button.iconUri }} tintColor="white" style={styles.picture} />
            ) : (
              button.children
            )}
          </Touchable>
        ))}
      </Animated.View>
    );

  return (
    <View style={[styles.container, containerStyle]} {...drag.panHandlers}>
      {buttonsOf('left', leftButtons)}
      {buttonsOf('right', rightButtons)}
      <Animated.View
        style={[
          handlesSidewaysDrags,
          { pointerEvents: isDragged ? 'none' : 'auto', transform: [{ translateX: offset }] },
          style,
        ]}
      >
        {children}
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  container: { overflow: 'hidden' },
  buttons: { position: 'absolute', top: 0, bottom: 0, flexDirection: 'row' },
  atLeft: { left: 0 },
  atRight: { right: 0 },
  button: {
    width: 80,
    flexShrink: 1,
    marginLeft: -10,
    alignItems: 'center',
    justifyContent: 'center',
    borderTopRightRadius: 8,
    borderBottomRightRadius: 8,
  },
  picture: { width: 30, aspectRatio: 1, marginLeft: 10 },
});
