/*
 * Folds content open and closed. `useFolding` holds the state and the animated progress, and
 * `FoldingContent` turns the progress into a height and an opacity. They are separate so that the
 * owner can use the same progress for other things, such as an arrow.
 */
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';

interface Folding {
  isOpen: boolean;
  /** From 0 (closed) to 1 (open). */
  progress: Animated.Value;
  toggle(): void;
}

/** The animation takes `duration` milliseconds. */
export function useFolding(duration: number): Folding {
  const [isOpen, setIsOpen] = useState(false);
  const progress = useRef(new Animated.Value(0)).current;
  // Lets `toggle` know the current state without depending on `isOpen`. It stays the same function
  // between renders, and two calls before the next render cancel each other out.
  const open = useRef(false);

  const toggle = useMemo(
    () => () => {
      open.current = !open.current;
      setIsOpen(open.current);
      const toValue = open.current ? 1 : 0;
      if (duration <= 0) return progress.setValue(toValue);
      Animated.timing(progress, {
        toValue,
        duration,
        easing: Easing.inOut(Easing.cubic),
        useNativeDriver: false, // the native driver can't animate heights
      }).start();
    },
    [duration, progress],
  );
  return { isOpen, progress, toggle };
}

/** Content that takes up no space while it is closed. */
export function FoldingContent({
  isOpen,
  progress,
  children,
}: Omit<Folding, 'toggle'> & { children: ReactNode }) {
  // The full height of the content, measured at each layout. The visible height is this times the
  // progress: 120 points at a progress of 0.5 give 60.
  const contentHeight = useRef(new Animated.Value(0)).current;
  const opacity = progress.interpolate({ inputRange: [0, 1], outputRange: [0.5, 1] });
  return (
    <Animated.View style={[styles.body, { height: Animated.multiply(progress, contentHeight), opacity }]}>
      <View
        // Closed content ignores touches, and can't be focused.
        {...{ inert: !isOpen }}
        style={styles.content}
        onLayout={({ nativeEvent }) => contentHeight.setValue(nativeEvent.layout.height)}
      >
        {children}
      </View>
    </Animated.View>
  );
}

/**
 * The content is positioned absolutely, so that it keeps its full height for the measurement while
 * the body around it is lower and cuts it off.
 */
const styles = StyleSheet.create({
  body: { overflow: 'hidden' },
  content: { position: 'absolute', top: 0, left: 0, right: 0 },
});
