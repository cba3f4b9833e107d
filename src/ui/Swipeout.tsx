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
  /** The button's name for screen readers. */
  label?: string;
  onPress(event: GestureResponderEvent): void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  /** The address of a picture that is shown instead of the children. */
  iconUri?: string;
}

interface SwipeoutProps {
  children?: ReactNode;
  rightButtons?: SwipeoutButton[];
  leftButtons?: SwipeoutButton[];
  /** Disables swiping, for example while the user moves the row to another place in its list. */
  isLocked?: boolean;
  style?: StyleProp<ViewStyle>;
  containerStyle?: StyleProp<ViewStyle>;
}

/** How far an open row still covers its buttons, in points. This avoids gaps at the row's rounded corners. */
const ROW_CORNER = 6;

type Side = 'left' | 'right';

/**
 * Returns a style that limits a button's focus ring to the visible part of the button. The left end is hidden, because
 * buttons have a negative margin.
 */
function getVisibleRingStyle(side: Side, style: StyleProp<ViewStyle>): ViewStyle {
  const hiddenWidth = -Number(StyleSheet.flatten([styles.button, style]).marginLeft);
  return side === 'left' ? { left: hiddenWidth, right: ROW_CORNER } : { left: hiddenWidth + ROW_CORNER };
}

/** A row that slides aside to reveal buttons when the user swipes it, or when a button gets the keyboard focus. */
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
  const restingOffset = useRef(0);
  const openSide = useRef<Side>(null);
  const [isDragged, setIsDragged] = useState(false);
  const locked = useRef(isLocked);
  locked.current = isLocked;

  const slideTo = (toValue: number) => {
    restingOffset.current = toValue;
    Animated.timing(offset, {
      toValue,
      duration: 200,
      easing: Easing.out(Easing.cubic),
      useNativeDriver,
    }).start();
  };
  const open = (side: Side) => {
    openSide.current = side;
    slideTo(side === 'left' ? widths.left : -widths.right);
  };
  const close = () => {
    openSide.current = null;
    slideTo(0);
  };

  /** Returns the opacity of a side's buttons. It is 0 in a closed row, or they would show at its rounded corners. */
  const getOpacity = (side: Side) =>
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
      // The row ignores presses until the finger is lifted. Otherwise, the swipe would end with a press.
      onPanResponderGrant: () => setIsDragged(true),
      onPanResponderMove: (_, { dx }) =>
        offset.setValue(clamp(restingOffset.current + dx, -widths.right, widths.left)),
      onPanResponderRelease: (_, { dx, vx }) => {
        setIsDragged(false);
        const end = restingOffset.current + dx + vx * 100;
        if (end > widths.left / 2 && widths.left > 0) open('left');
        else if (end < -widths.right / 2 && widths.right > 0) open('right');
        else close();
      },
      // Called when the window loses focus, for example.
      onPanResponderTerminate: () => {
        setIsDragged(false);
        slideTo(restingOffset.current);
      },
    }),
  ).current;

  const renderButtons = (side: Side, buttons: SwipeoutButton[]) =>
    buttons.length > 0 && (
      <Animated.View
        style={[
          styles.buttons,
          side === 'left' ? styles.atLeft : styles.atRight,
          { opacity: getOpacity(side) },
        ]}
        onLayout={({ nativeEvent }) => {
          widths[side] = Math.max(0, nativeEvent.layout.width - ROW_CORNER);
          if (openSide.current === side) open(side);
        }}
      >
        {buttons.map((button, index) => (
          <Touchable
            key={index}
            accessibilityLabel={button.label ?? t('spoken:icon')}
            accessibilityHint={t('spoken:swipeout_button')}
            style={[styles.button, button.style]}
            ringStyle={getVisibleRingStyle(side, button.style)}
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
      {renderButtons('left', leftButtons)}
      {renderButtons('right', rightButtons)}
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
