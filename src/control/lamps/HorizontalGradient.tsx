import { useId } from 'react';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';

/** Fills the view around it from one colour on the left to another on the right. */
export function HorizontalGradient({ start, end }: { start: string; end: string }) {
  const id = useId();
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <LinearGradient id={id}>
          <Stop offset="0" stopColor={start} />
          <Stop offset="1" stopColor={end} />
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" fill={`url(#${id})`} />
    </Svg>
  );
}
