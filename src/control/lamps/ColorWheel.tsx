import { memo, useId } from 'react';
import Svg, { Circle, Defs, Line, RadialGradient, Stop } from 'react-native-svg';
import { hsvToHex } from '#/core/colors/hsv';

const spokes = Array.from({ length: 360 }, (_, degree) => ({
  x: Math.cos((degree * Math.PI) / 180),
  y: Math.sin((degree * Math.PI) / 180),
  color: hsvToHex(degree, 1, 1),
}));

/** A pure colour for each degree, paler towards the middle. */
export const ColorWheel = memo(function ColorWheel({ radius }: { radius: number }) {
  const id = useId();
  return (
    <Svg width={2 * radius} height={2 * radius} style={{ borderRadius: radius }}>
      <Defs>
        <RadialGradient id={id} cx="50%" cy="50%" r="50%">
          <Stop offset="0" stopColor="#ffffff" stopOpacity={1} />
          <Stop offset="1" stopColor="#ffffff" stopOpacity={0} />
        </RadialGradient>
      </Defs>
      {spokes.map(({ x, y, color }) => (
        <Line
          key={color}
          x1={radius}
          y1={radius}
          x2={radius + radius * x}
          y2={radius + radius * y}
          stroke={color}
          strokeWidth={3}
        />
      ))}
      <Circle cx={radius} cy={radius} r={radius} fill={`url(#${id})`} />
    </Svg>
  );
});
