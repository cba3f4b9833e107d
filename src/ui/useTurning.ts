import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';
import { useNativeDriver } from './motion';

/** A rotation that goes on and on, once around in `duration` milliseconds. */
export function useTurning(duration: number, isTurning = true) {
  const [turn] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (!isTurning) return;
    const turning = Animated.loop(
      Animated.timing(turn, { toValue: 1, duration, easing: Easing.linear, useNativeDriver }),
    );
    turning.start();
    return () => turning.stop();
  }, [duration, isTurning, turn]);
  return turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
}
