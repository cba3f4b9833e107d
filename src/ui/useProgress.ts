import { useEffect, useRef } from 'react';
import { Animated, type EasingFunction } from 'react-native';

/** Returns an animated value: 1 while a condition is true, 0 while it isn't. The first value isn't animated. */
export function useProgress(isActive: boolean, duration: number, easing: EasingFunction): Animated.Value {
  const toValue = isActive ? 1 : 0;
  const progress = useRef(new Animated.Value(toValue)).current;
  const shown = useRef(toValue);
  useEffect(() => {
    if (shown.current === toValue) return;
    shown.current = toValue;
    // Colours are interpolated in JavaScript, and the native driver can't animate heights.
    Animated.timing(progress, { toValue, duration, easing, useNativeDriver: false }).start();
  }, [toValue]);
  return progress;
}
