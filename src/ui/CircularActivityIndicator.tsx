/*
 * Draws a ring that is turned by the angle from `useRotation`. The given colour covers 75 percent
 * of the circle and the theme's `brightness` the rest, because a ring of a single colour would
 * look the same at each angle.
 */
import { Animated } from 'react-native';
import { CircularProgress } from '#/icons';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';
import { useRotation } from './useRotation';

const TURN_MS = 2000;

interface CircularActivityIndicatorProps {
  radius: number;
  strokeWidth: number;
  color?: string;
}

export function CircularActivityIndicator(props: CircularActivityIndicatorProps) {
  const { radius, strokeWidth, color = '#3498db' } = props;
  const [, { brightness }] = useTheme(defaultStyleSheetFactory);
  return (
    <Animated.View style={{ transform: [{ rotate: useRotation(TURN_MS) }] }}>
      <CircularProgress
        percentage={75}
        radius={radius}
        strokeWidth={strokeWidth}
        activeCircleColor={color}
        inactiveCircleColor={brightness}
      />
    </Animated.View>
  );
}
