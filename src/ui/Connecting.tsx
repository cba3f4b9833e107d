/*
 * Draws a ring in a box of fixed size, with the children centred in it. An `indeterminate` ring
 * has a gap of a quarter, which makes the turning visible, and any other ring is closed.
 */
import type { ReactNode } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { CircularProgress } from '#/icons';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';
import { useRotation } from './useRotation';

/**
 * The ring's radius is derived from this, less the line on both sides. With the default
 * `borderWidth`, it is (46 - 2 * 1.5) / 2 = 21.5.
 */
const SIZE = 46;
const TURN_MS = 1100;

interface ConnectingProps {
  children?: ReactNode;
  borderWidth?: number;
  color?: string;
  /** Whether the ring spins. */
  indeterminate?: boolean;
}

/** A ring that spins around a picture while something connects. */
export function Connecting({ children, borderWidth = 1.5, color, indeterminate = true }: ConnectingProps) {
  const [, { black }] = useTheme(defaultStyleSheetFactory);
  // Called for a still ring too, because a hook can't be called conditionally.
  const rotate = useRotation(TURN_MS, indeterminate);

  return (
    <View style={styles.box}>
      <Animated.View style={[StyleSheet.absoluteFill, { transform: [{ rotate }] }]}>
        <CircularProgress
          percentage={indeterminate ? 75 : 100}
          radius={(SIZE - 2 * borderWidth) / 2}
          strokeWidth={borderWidth}
          activeCircleColor={color ?? black}
          inactiveCircleColor="transparent"
        />
      </Animated.View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: SIZE, height: SIZE, alignItems: 'center', justifyContent: 'center' },
});
