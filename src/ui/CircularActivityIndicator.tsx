import { Animated } from 'react-native';
import { CircularProgress } from '#/icons';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';
import { useTurning } from './useTurning';

/** Milliseconds of one turn. */
const TURN = 2000;

interface CircularActivityIndicatorProps {
  radius: number;
  strokeWidth: number;
  color?: string;
}

/** A ring that turns while something goes on whose end nobody knows. */
export function CircularActivityIndicator(props: CircularActivityIndicatorProps) {
  const { radius, strokeWidth, color = '#3498db' } = props;
  const [, { brightness }] = useTheme(defaultStyleSheetFactory);
  return (
    <Animated.View style={{ transform: [{ rotate: useTurning(TURN) }] }}>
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
