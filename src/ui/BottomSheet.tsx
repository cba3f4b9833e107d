import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Modal, PanResponder, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { onBackKey } from '#/platform/backKey';
import { prefersReducedMotion } from '#/platform/prefersReducedMotion';
import { handlesEveryDrag } from './gestures';
import { HeaderIcon } from './layouts/HeaderIcon';
import { useNativeDriver } from './motion';
import { ContentAboveButtons } from './sheets/ContentAboveButtons';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { useLandscapeLayout } from './useLandscapeLayout';

const DRAG_TO_CLOSE = 80;

interface BottomSheetProps {
  isVisible: boolean;
  /** Called when the user drags the sheet down, taps outside it, or presses its close button or the back key. */
  onClose(): void;
  /** The sheet's name for screen readers. */
  label: string;
  /** Buttons that stay visible below the content. If the screen is too short, only the content scrolls. */
  buttons?: ReactNode;
  /** The largest share of the screen's height that the sheet may take, from 0 to 1. */
  share?: number;
  children?: ReactNode;
}

export function BottomSheet({ isVisible, onClose, label, buttons, share = 1, children }: BottomSheetProps) {
  const [styles] = useTheme(sheet);
  const { top, bottom } = useSafeAreaInsets();
  const maxHeight = (useWindowDimensions().height - top) * share;
  const isLandscape = useLandscapeLayout();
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
      duration: prefersReducedMotion() ? 0 : 250,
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

  const slideBack = () => Animated.timing(dragged, { toValue: 0, duration: 150, useNativeDriver }).start();
  const drag = useRef(
    PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      // Without this, a long press would end the drag, because browsers treat it as a request for the context menu.
      onPanResponderTerminationRequest: () => false,
      onPanResponderMove: (_, { dy }) => dragged.setValue(Math.max(0, dy)),
      onPanResponderRelease: (_, { dy, vy }) => {
        if (dy > DRAG_TO_CLOSE || vy > 0.8) close.current();
        else slideBack();
      },
      onPanResponderTerminate: slideBack,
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
      // Ignores taps while the sheet slides away.
      pointerEvents={isVisible ? 'auto' : 'none'}
    >
      <Animated.View
        style={[StyleSheet.absoluteFill, styles.backdrop, { opacity: Animated.multiply(openness, 0.6) }]}
        onStartShouldSetResponder={() => true}
        onResponderRelease={onClose}
      />
      <Animated.View style={[styles.place, { transform: [{ translateY: fromBelow }] }]}>
        <Animated.View
          style={[styles.sheet, { maxHeight, paddingBottom: bottom, transform: [{ translateY: dragged }] }]}
        >
          <View style={[styles.handleArea, handlesEveryDrag]} {...drag.panHandlers}>
            <View style={styles.handle} />
          </View>
          <View style={styles.close}>
            <HeaderIcon iconName="close" onPress={onClose} />
          </View>
          <ContentAboveButtons
            style={styles.content}
            buttons={
              buttons && <View style={[styles.buttons, isLandscape && styles.sideBySide]}>{buttons}</View>
            }
          >
            {children}
          </ContentAboveButtons>
        </Animated.View>
      </Animated.View>
    </Modal>
  );
}

const sheet = createThemedStyles(({ cardSecondary, disabled, size }) => ({
  backdrop: { backgroundColor: 'black' },
  place: { position: 'absolute', left: 0, right: 0, bottom: 0 },
  sheet: {
    // Not `card`, which is translucent in some themes.
    backgroundColor: cardSecondary,
    borderTopLeftRadius: size.borderRadius,
    borderTopRightRadius: size.borderRadius,
  },
  handleArea: { alignItems: 'center', paddingVertical: size.m },
  handle: { width: 40, height: 4, borderRadius: 2, backgroundColor: disabled },
  close: { alignSelf: 'flex-end', marginHorizontal: size.l },
  content: { gap: size.l, padding: size.l, paddingBottom: size.m },
  buttons: {
    alignItems: 'center',
    gap: size.l,
    paddingHorizontal: size.l,
    paddingTop: size.m,
    paddingBottom: size.l,
  },
  sideBySide: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
}));
