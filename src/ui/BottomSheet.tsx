import { type ReactNode, useEffect, useRef, useState } from 'react';
import {
  Animated,
  Easing,
  Modal,
  PanResponder,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { onBackKey } from '#/platform/backKey';
import { wantsLessMotion } from '#/platform/lessMotion';
import { handlesEveryDrag } from './gestures';
import { useNativeDriver } from './motion';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

const DRAG_TO_CLOSE = 80;

interface BottomSheetProps {
  isVisible: boolean;
  /** The user dragged the sheet down, tapped beside it or pressed the back key. */
  onClose(): void;
  /** Says to screen readers what has opened. */
  label: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Slides up from the bottom edge over the dimmed screen. */
export function BottomSheet({ isVisible, onClose, label, style, children }: BottomSheetProps) {
  const [styles] = useTheme(sheet);
  const { bottom } = useSafeAreaInsets();
  const [isMounted, setIsMounted] = useState(isVisible);
  const openness = useRef(new Animated.Value(0)).current;
  const dragged = useRef(new Animated.Value(0)).current;
  const close = useRef(onClose);
  close.current = onClose;

  useEffect(() => {
    if (isVisible) {
      setIsMounted(true);
      dragged.setValue(0);
    }
    Animated.timing(openness, {
      toValue: isVisible ? 1 : 0,
      duration: wantsLessMotion() ? 0 : 250,
      easing: Easing.out(Easing.cubic),
      useNativeDriver,
    }).start(({ finished }) => {
      if (finished && !isVisible) setIsMounted(false);
    });
    if (!isVisible) return;
    return onBackKey(() => {
      close.current();
      return true;
    });
  }, [isVisible]);

  const drag = useRef(
    PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderMove: (_, { dy }) => dragged.setValue(Math.max(0, dy)),
      onPanResponderEnd: (_, { dy, vy }) => {
        if (dy > DRAG_TO_CLOSE || vy > 0.8) close.current();
        else Animated.timing(dragged, { toValue: 0, duration: 150, useNativeDriver }).start();
      },
    }),
  ).current;

  const fromBelow = openness.interpolate({ inputRange: [0, 1], outputRange: ['100%', '0%'] });

  return (
    <Modal
      visible={isMounted}
      transparent
      statusBarTranslucent
      animationType="none"
      onRequestClose={onClose}
      accessibilityLabel={label}
    >
      <Animated.View
        style={[StyleSheet.absoluteFill, styles.backdrop, { opacity: Animated.multiply(openness, 0.6) }]}
        onStartShouldSetResponder={() => true}
        onResponderRelease={onClose}
      />
      <Animated.View style={[styles.place, { transform: [{ translateY: fromBelow }] }]}>
        <Animated.View
          style={[styles.sheet, { paddingBottom: bottom, transform: [{ translateY: dragged }] }, style]}
        >
          <View style={[styles.handleArea, handlesEveryDrag]} {...drag.panHandlers}>
            <View style={styles.handle} />
          </View>
          {children}
        </Animated.View>
      </Animated.View>
    </Modal>
  );
}

const sheet = createThemedStyles(({ cardSecondary, disabled, size }) => ({
  backdrop: { backgroundColor: 'black' },
  place: { position: 'absolute', left: 0, right: 0, bottom: 0 },
  sheet: {
    paddingHorizontal: size.l,
    // The plain card colour may let through what is behind it.
    backgroundColor: cardSecondary,
    borderTopLeftRadius: size.borderRadius,
    borderTopRightRadius: size.borderRadius,
  },
  handleArea: { alignItems: 'center', paddingVertical: size.m },
  handle: { width: 40, height: 4, borderRadius: 2, backgroundColor: disabled },
}));
