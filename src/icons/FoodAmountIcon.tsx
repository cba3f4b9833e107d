/*
 * Draws a disc and, over it, a sector that grows clockwise from the top in eighths. Amounts
 * without an entry in the table, such as 0, 9 or undefined, leave the disc alone.
 */
import { Circle, Path } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import type { IconProps } from './IconProps';

interface FoodAmountIconProps extends IconProps {
  /** The number of filled eighths of the disc, from 1 to 8. */
  amount?: number | string;
}

export function FoodAmountIcon({
  size = 12,
  iconColor = '#000',
  backgroundColor = 'transparent',
  amount,
  ...rest
}: FoodAmountIconProps) {
  const radius = size / 2;
  const sector = sectorOf(String(amount), size);
  return (
    <Canvas width={size} height={size} {...rest}>
      <Circle cx={radius} cy={radius} r={radius} fill={backgroundColor} />
      {sector && <Path d={sector} fill={iconColor} />}
    </Canvas>
  );
}

function sectorOf(amount: string, size: number): string | undefined {
  const r = size / 2;
  const scaleToSize = (value: number) => Number((value * (size / 12)).toFixed(3));
  const [side, near, far] = [scaleToSize(4.243), scaleToSize(1.757), scaleToSize(10.243)];
  // Where the arc ends for each amount. The eighth stops 0.001 short of the start, since SVG draws
  // no arc between equal points.
  const ends = new Map([
    ['1', [r + side, near]],
    ['2', [size, r]],
    ['3', [r + side, far]],
    ['4', [r, size]],
    ['5', [r - side, far]],
    ['6', [0, r]],
    ['7', [r - side, near]],
    ['8', [r - 0.001, 0]],
  ]);
  const end = ends.get(amount);
  if (!end) return undefined;
  // Arcs beyond a half need the large-arc flag. At size 12, amount 2 gives "M6 0A6 6 0 0 1 12 6L6
  // 6Z".
  const arc = `M${r} 0A${r} ${r} 0 ${Number(amount) >= 4 ? 1 : 0} 1 ${end.join(' ')}`;
  return amount === '8' ? arc : `${arc}L${r} ${r}Z`;
}
