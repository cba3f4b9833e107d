/*
 * Draws a stop button whose square, designed for 32 units, is scaled to stay centred in the disc:
 * at size 64, it spans 24 to 40.
 */
import { Circle, Rect } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import type { IconProps } from './IconProps';

export function StopScenario({ size = 32, iconColor, backgroundColor, ...rest }: IconProps) {
  return (
    <Canvas width={size} height={size} {...rest}>
      <Circle cx={size / 2} cy={size / 2} r={size / 2} fill={backgroundColor} />
      <Rect x={12} y={12} width={8} height={8} fill={iconColor} transform={`scale(${size / 32})`} />
    </Canvas>
  );
}
