/*
 * Draws a fish feeder as one path, designed on a grid of 26 units and scaled to the requested
 * size.
 */
import Svg, { Path } from 'react-native-svg';
import { circle, rect } from './drawing/paths';

interface FishFeederIconProps {
  color?: string;
  size?: number;
  x?: number;
  y?: number;
}

/**
 * Joined into one path, so that the even-odd rule turns the small square inside the body into a
 * hole.
 */
const FEEDER = [
  rect(3.5, 8.7, 21.5, 9, 0.7),
  rect(19.6, 11.6, 3.2, 3.2),
  'M4.9 8.7V6H13.2V8.7H11.8V7.4H6.3V8.7Z',
  'M8.1 17.7H17.6V19.6a.6.6 0 0 1-.6.6H8.7a.6.6 0 0 1-.6-.6Z',
  'M3.5 10.6V13.6L1.9 17.7L.7 17.2Z',
  circle(3.5, 19.2, 0.5),
  circle(3.9, 20.6, 0.5),
  circle(3.5, 21.4, 0.5),
  circle(3.9, 22.2, 0.5),
].join('');

/**
 * The translation stands before the scale, so `x` and `y` aren't multiplied by it.
 */
export function FishFeederIcon({ color = '#000', size = 26, x, y }: FishFeederIconProps) {
  return (
    <Svg width={size} height={size} fill="none" {...(x && { x })}>
      <Path
        d={FEEDER}
        fill={color}
        fillRule="evenodd"
        clipRule="evenodd"
        transform={`translate(${x || 0} ${y || 0}) scale(${size / 26})`}
      />
    </Svg>
  );
}
