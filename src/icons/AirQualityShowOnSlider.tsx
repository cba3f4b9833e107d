import { useId } from 'react';
import { Defs, LinearGradient, Rect, Stop, type SvgProps } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';

interface AirQualityShowOnSliderProps extends Omit<SvgProps, 'width'> {
  width: number;
  /** The air quality index, from 0 at the left end to 200 at the right end. If it is missing, nothing is marked. */
  aqi?: number;
}

const MARKER = 8;

/** Marks the outdoor air quality on a bar from green to red. */
export function AirQualityShowOnSlider({ width, aqi, ...rest }: AirQualityShowOnSliderProps) {
  const id = useId();
  const isKnown = aqi !== undefined && !Number.isNaN(aqi);
  return (
    <Canvas width={width} height={18} {...rest}>
      <Defs>
        <LinearGradient id={id} gradientUnits="userSpaceOnUse" x1={width} y1={8} x2={0} y2={8}>
          <Stop offset={0} stopColor="#FF2618" />
          <Stop offset={0.33} stopColor="#FD8000" />
          <Stop offset={0.66} stopColor="#EDFF00" />
          <Stop offset={1} stopColor="#00EC00" />
        </LinearGradient>
      </Defs>
      <Rect y={5} width={width} height={8} rx={3} fill={`url(#${id})`} />
      {isKnown && (
        <Rect
          x={Math.max((Math.min(aqi, 200) / 200) * width - MARKER, 0)}
          y={5}
          width={MARKER}
          height={MARKER}
          rx={3}
          fill="#fff"
        />
      )}
    </Canvas>
  );
}
