import { useId } from 'react';
import { G, Mask, Path } from 'react-native-svg';
import type { IconColors, IconProps } from '../IconProps';
import { Canvas } from './Canvas';
import { circle, rect } from './paths';
import type { Paint, Shape } from './shapes';

/** A small disc in the lower right corner of a device's picture, which shows the status of the device. */
export interface Mark {
  symbol: 'update' | 'offline' | 'warning';
  paint: Paint;
}

const MARK_SYMBOLS = {
  update: 'M0 4V-3.5M-3.5 0L0 -3.5L3.5 0',
  offline: 'M-2.6 -2.6L2.6 2.6M2.6 -2.6L-2.6 2.6',
  warning: 'M0 -4V0.5M0 3.6V3.7',
};

export interface Picture {
  shapes: readonly Shape[];
  width: number;
  height: number;
  mark?: Mark;
}

interface DrawingProps extends IconProps {
  picture: Picture;
}

export function Drawing({ picture, size = picture.width, ...props }: DrawingProps) {
  const { shapes, width, height, mark } = picture;
  const colorOf = (paint: Paint | undefined) =>
    paint?.startsWith('#') ? paint : paint && props[paint as keyof IconColors];

  const drawn = shapes.map((shape, index) => (
    <Path
      key={index}
      d={shape.d}
      fill={colorOf(shape.fill)}
      fillRule="evenodd"
      opacity={shape.opacity}
      transform={shape.transform}
      {...(shape.line && {
        stroke: colorOf(shape.line),
        strokeWidth: shape.width,
        strokeLinecap: 'round',
        strokeLinejoin: 'round',
      })}
    />
  ));
  return (
    <Canvas width={size} height={(size * height) / width} viewBox={`0 0 ${width} ${height}`} {...props}>
      {mark ? (
        <Marked picture={picture} mark={mark} color={colorOf(mark.paint)}>
          {drawn}
        </Marked>
      ) : (
        drawn
      )}
    </Canvas>
  );
}

const MARK_RADIUS = 7;

/** Draws a picture with a status mark. The mark's symbol and a gap around the mark are transparent. */
function Marked({
  picture: { width, height },
  mark,
  color,
  children,
}: {
  picture: Picture;
  mark: Mark;
  color?: string;
  children: React.ReactNode;
}) {
  const id = useId();
  const x = width - MARK_RADIUS;
  const y = height - MARK_RADIUS;
  return (
    <>
      <Mask id={`${id}-gap`} maskUnits="userSpaceOnUse" x={0} y={0} width={width} height={height}>
        <Path d={rect(0, 0, width, height)} fill="#fff" />
        <Path d={circle(x, y, MARK_RADIUS + 2)} fill="#000" />
      </Mask>
      <Mask id={`${id}-symbol`} maskUnits="userSpaceOnUse" x={0} y={0} width={width} height={height}>
        <Path d={rect(0, 0, width, height)} fill="#fff" />
        <Path
          d={MARK_SYMBOLS[mark.symbol]}
          transform={`translate(${x} ${y})`}
          stroke="#000"
          strokeWidth={2}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Mask>
      <G mask={`url(#${id}-gap)`}>{children}</G>
      <Path d={circle(x, y, MARK_RADIUS)} fill={color} mask={`url(#${id}-symbol)`} />
    </>
  );
}

/**
 * Creates an icon from shapes, which are computed at the first render. `width` and `height` are the size of the shapes'
 * coordinate system, and the icon's default size in pixels.
 */
/* @__NO_SIDE_EFFECTS__ */
export function picture(draw: () => readonly Shape[], width = 24, height = width, mark?: Mark) {
  let drawing: Picture | undefined;
  return (props: IconProps) => {
    drawing ??= { shapes: draw(), width, height, mark };
    return <Drawing picture={drawing} {...props} />;
  };
}
