import { Path, Rect } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import type { IconProps } from './IconProps';

/** The general icon for a room: a panel behind an open door frame. */
export function RoomIcon({ size = 32, textColor, accentColor, ...rest }: IconProps) {
  return (
    <Canvas width={size} height={size} viewBox="0 0 32 32" {...rest}>
      <Rect x={4.557} y={4.012} width={15.258} height={23.977} fill={textColor} />
      <Rect x={11.096} y={5.102} width={15.258} height={21.797} stroke={accentColor} strokeWidth={2.18} />
      <Path d="M23.084 15.455h3.27" stroke={accentColor} strokeWidth={1.816} />
    </Canvas>
  );
}
