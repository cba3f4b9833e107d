import { useId } from 'react';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';

interface GradientProps {
  start: string;
  end: string;
  /** Whether the gradient goes to the lower right corner. By default, it goes to the right. */
  isDiagonal?: boolean;
}

/** Fills the surrounding view with a gradient. */
export function Gradient({ start, end, isDiagonal }: GradientProps) {
  const id = useId();
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <LinearGradient id={id} x1="0" y1="0" x2="1" y2={isDiagonal ? '1' : '0'}>
          <Stop offset="0" stopColor={start} />
          <Stop offset="1" stopColor={end} />
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" fill={`url(#${id})`} />
    </Svg>
  );
}
