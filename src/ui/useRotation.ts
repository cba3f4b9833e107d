/*
 * Loops an animated value from 0 to 1 in an effect and returns it as an angle.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';
import { useNativeDriver } from './motion';

/** Returns an endless rotation. Each turn takes `duration` milliseconds. */
export function useRotation(duration: number, isRotating = true) {
  const [turn] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (!isRotating) return;
    const rotation = Animated.loop(
      Animated.timing(turn, { toValue: 1, duration, easing: Easing.linear, useNativeDriver }),
    );
    rotation.start();
    return () => rotation.stop();
  }, [duration, isRotating, turn]);
  // A full turn looks the same as none, so the jump from 1 back to 0 isn't visible.
  return turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
}
