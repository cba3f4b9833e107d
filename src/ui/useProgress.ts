import { useEffect, useRef } from 'react';
import { Animated, type EasingFunction } from 'react-native';

/** 1 while something is so, 0 while it isn't; what is drawn first is there at once, a change takes its time. */
export function useProgress(isSo: boolean, duration: number, easing: EasingFunction): Animated.Value {
  const toValue = isSo ? 1 : 0;
  const progress = useRef(new Animated.Value(toValue)).current;
  const shown = useRef(toValue);
  useEffect(() => {
    if (shown.current === toValue) return;
    shown.current = toValue;
    // Colours and heights are mixed on the way.
    Animated.timing(progress, { toValue, duration, easing, useNativeDriver: false }).start();
  }, [toValue]);
  return progress;
}
