/*
 * Draws a horizontal progress bar whose colour depends on how full it is. The value is first
 * reduced to a whole percentage, and that one number selects the colour, drives the width
 * animation and is reported to screen readers. The colour changes at once, while the width slides
 * to its new value.
 */
import { useEffect, useRef } from 'react';
import { Animated, Easing, View } from 'react-native';
import { clamp } from '#/core/numbers';
import { Gradient } from './Gradient';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface ProgressBarThresholdProps {
  /** The bar's name for screen readers. */
  name: string;
  value: number;
  max: number;
  /** Sorted by value. The first entry that is at least as high as the current percentage sets the colour. */
  threshold?: readonly { value: number; color?: string }[];
  backgroundColor?: string;
}

const DEFAULT_THRESHOLDS = [
  { value: 10, color: '#ff4d2e' },
  { value: 30, color: '#f6aa38' },
  { value: 100, color: '#0276ff' },
];

export function ProgressBarThreshold({
  name,
  value,
  max,
  threshold = DEFAULT_THRESHOLDS,
  backgroundColor,
}: ProgressBarThresholdProps) {
  const [styles, { accent }] = useTheme(sheet);
  // `|| 0` turns the NaN of 0 / 0 into 0, so a bar without a known maximum is empty. Rounding down
  // keeps 100 for a bar that is really full: 299 of 300 gives 99.
  const percent = clamp(Math.floor((value / max) * 100) || 0, 0, 100);
  // With the default thresholds, 10 % is still red, 11 % is orange and 31 % is blue. Above the
  // highest entry, the last one applies; an empty list or an entry without a colour leads to the
  // accent colour. The gradient appends two alpha digits to this string, so a colour has to be
  // written as `#rrggbb`.
  const color = (threshold.find((entry) => entry.value >= percent) ?? threshold.at(-1))?.color ?? accent;
  // Starts at the first percentage, so the bar doesn't grow from 0 when it appears.
  const animatedPercent = useRef(new Animated.Value(percent)).current;
  useEffect(() => {
    Animated.timing(animatedPercent, {
      toValue: percent,
      duration: 450,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: false, // the native driver can't animate widths
    }).start();
  }, [percent, animatedPercent]);
  const width = animatedPercent.interpolate({ inputRange: [0, 100], outputRange: ['0%', '100%'] });
  return (
    <View
      accessibilityRole="progressbar"
      accessibilityLabel={name}
      accessibilityValue={{ min: 0, max: 100, now: percent }}
      style={[styles.track, backgroundColor !== undefined && { backgroundColor }]}
    >
      <Animated.View style={[styles.fill, { width }]}>
        <Gradient start={`${color}40`} end={color} />
      </Animated.View>
    </View>
  );
}

const sheet = createThemedStyles(({ brightness, size }) => ({
  track: {
    height: size.m,
    borderRadius: size.m / 2,
    overflow: 'hidden',
    backgroundColor: brightness,
  },
  fill: { height: '100%', borderRadius: size.m / 2, overflow: 'hidden' },
}));
