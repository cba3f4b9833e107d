/*
 * Draws three small glyphs on a grid of 24 units: a caret, a tick and a cross. No view box is set
 * here, so `size` changes the canvas around the drawing but not its scale. The tick and the cross
 * share one masked component and differ in their path data.
 */
import { useId } from 'react';
import { G, Mask, Path, Rect } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import type { IconProps } from './IconProps';

const CARET = 'M6.1 8.25H17.3a.5.5 0 0 1 .4.8L12.1 15.9a.5.5 0 0 1-.8 0L5.7 9.05a.5.5 0 0 1 .4-.8Z';

/** The drawing always has a size of 24 points, even if the canvas is larger or smaller. */
export function ExpandIconV2({ size = 24, iconColor = '#0E3453', ...rest }: IconProps) {
  return (
    <Canvas width={size} height={size} {...rest}>
      <Path d={CARET} fill={iconColor} />
    </Canvas>
  );
}

function MaskedMark({ d, size = 24, iconColor = '#C90707', ...rest }: IconProps & { d: string }) {
  // Each mounted icon needs its own mask id, or `url(#…)` could find the mask of another icon.
  const id = useId();
  return (
    <Canvas width={size} height={size} {...rest}>
      <Mask id={id} maskUnits="userSpaceOnUse" x={0} y={0} width={24} height={24}>
        <Rect x={0.5} width={24} height={24} fill="#D9D9D9" />
      </Mask>
      <G mask={`url(#${id})`}>
        <Path d={d} fill={iconColor} />
      </G>
    </Canvas>
  );
}

export const MarvoCompabilityCheckIcon = (props: IconProps) => (
  <MaskedMark d="M10.05 18L4.4 12.35L5.825 10.925L10.05 15.15L19.175 6.025L20.6 7.45Z" {...props} />
);

export const MarvoCompabilityCloseIcon = (props: IconProps) => (
  <MaskedMark
    d="M6.9 19L5.5 17.6L11.1 12L5.5 6.4L6.9 5L12.5 10.6L18.1 5L19.5 6.4L13.9 12L19.5 17.6L18.1 19L12.5 13.4Z"
    {...props}
  />
);
