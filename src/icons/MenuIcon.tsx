/*
 * Draws the icon for an entry in the menu for adding things, on a grid of 36 units. The entry's
 * name selects a drawing function from a map, and names without an entry get the dial. The
 * function receives the caller's colours at render and returns the shapes, which the canvas scales
 * to the requested size.
 */
import type { ReactNode } from 'react';
import { Circle, Path, Rect } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import { circle } from './drawing/paths';
import type { IconProps } from './IconProps';
import { MenuIcons } from './iconIds';

interface Colors {
  iconColor?: string;
  accentColor?: string;
}

/**
 * The values are functions, not finished elements, because the colours are known only at render.
 * This also lets the automation entry use `AUTOMATION_DIAL`, which is declared further down:
 * calling that function while the map is being built would throw a ReferenceError. In the aquarium
 * entry, the even-odd rule makes the circle at the end of the path a hole, the fish's eye.
 */
const PICTURES = new Map<string, (colors: Colors) => ReactNode>([
  [
    MenuIcons.add_device,
    ({ iconColor, accentColor }) => (
      <>
        <Circle cx={16.359} cy={11.438} r={7.656} fill={accentColor} />
        <Rect x={5.422} y={15.813} width={10.938} height={10.938} stroke={iconColor} strokeWidth={2.188} />
        <Path d="M17.88 26.75L23.286 16.978L28.693 26.75Z" stroke={iconColor} strokeWidth={2.188} />
      </>
    ),
  ],
  [
    MenuIcons.add_room,
    ({ iconColor, accentColor }) => (
      <>
        <Rect x={6.557} y={6.012} width={15.258} height={23.977} fill={accentColor} />
        <Rect x={13.096} y={7.102} width={15.258} height={21.797} stroke={iconColor} strokeWidth={2.18} />
        <Path d="M25.084 17.455H28.354" stroke={iconColor} strokeWidth={1.816} />
      </>
    ),
  ],
  [
    MenuIcons.add_aquarium,
    ({ iconColor }) => (
      <Path
        d={`M31 18c-2.4 4.5-6.6 7.5-11.5 7.5-3.3 0-6.3-1.3-8.8-3.5L6 26.5c-.7.7-1.8 0-1.6-1L6 18 4.4 10.5c-.2-1 .9-1.7 1.6-1l4.7 4.5c2-1.7 4.2-2.9 6.7-3.3L15.7 7.6c-.3-.6.2-1.3.9-1.1 3 .8 5.8 2.2 7.7 4.6 2.8 1.3 5.1 3.9 6.7 6.9ZM17.5 27h4.8c-.8 1.7-2.3 2.7-4.2 3-.7.1-1.2-.6-.9-1.2Z${circle(24.8, 16.2, 1.5)}`}
        fill={iconColor}
        fillRule="evenodd"
      />
    ),
  ],
  [
    MenuIcons.add_group,
    ({ iconColor, accentColor }) => (
      <>
        <Circle cx={18} cy={12.779} r={5.221} fill={accentColor} />
        {[8.332, 18, 27.668].map((x) => (
          <Circle key={x} cx={x} cy={23.994} r={3.287} stroke={iconColor} strokeWidth={2.32} />
        ))}
      </>
    ),
  ],
  [
    MenuIcons.add_timer,
    ({ iconColor, accentColor }) => (
      <>
        <Rect
          x={5.818}
          y={5.818}
          width={24.363}
          height={24.363}
          rx={12.182}
          stroke={iconColor}
          strokeWidth={2.03}
        />
        {[0, 90, 180, 270].map((angle) => (
          <Rect
            key={angle}
            x={16.985}
            y={7.848}
            width={2.03}
            height={3.045}
            transform={`rotate(${angle} 18 18)`}
            fill={accentColor}
          />
        ))}
        <Path d="M16.985 12.924h2.03V17.58L23.031 21.595L21.595 23.031L16.985 18.42Z" fill={iconColor} />
      </>
    ),
  ],
  [
    MenuIcons.add_automation,
    ({ iconColor, accentColor }) => (
      <>
        <Path d={AUTOMATION_DIAL} fill={iconColor} fillRule="evenodd" />
        <Path d="M22.605 18L15.698 21.988V14.013Z" fill={accentColor} />
      </>
    ),
  ],
]);

/** Ring segments around a disc. */
const AUTOMATION_DIAL = (() => {
  // Converts an angle, clockwise from the top, to a point around the centre (18, 18). SVG's y axis
  // points down, hence the minus: radius 13.8 at 90 degrees gives "31.800 18.000".
  const at = (radius: number, degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    return `${(18 + radius * Math.sin(angle)).toFixed(3)} ${(18 - radius * Math.cos(angle)).toFixed(3)}`;
  };
  // Runs clockwise along the outer arc, steps inwards and returns along the inner arc. The sweep
  // flags, 1 and then 0, must stay opposite, or the inner edge would bulge the wrong way.
  const segment = (from: number, to: number) =>
    `M${at(13.8, from)}A13.8 13.8 0 0 1 ${at(13.8, to)}L${at(11.6, to)}A11.6 11.6 0 0 0 ${at(11.6, from)}Z`;
  // Each segment takes 48 of its 60 degrees, which leaves gaps of 12: the first ends at 54 and the
  // second starts at 66.
  const segments = [0, 60, 120, 180, 240, 300].map((start) => segment(start + 6, start + 54)).join('');
  // The disc's radius of 9.209 stays below the ring's inner radius of 11.6, so the two never
  // overlap and the even-odd rule cuts nothing out.
  return `${segments}${circle(18, 18, 9.209)}`;
})();

/** A dial with a gap at the upper left, for adding a routine and for unknown entries. */
const dial = ({ iconColor, accentColor }: Colors) => (
  <>
    <Path d="M18 6.3A11.7 11.7 0 1 1 9.727 9.727" stroke={iconColor} strokeWidth={2.095} />
    <Path d="M16.95 7.3h2.1v4.3h-2.1Z" fill={accentColor} />
    <Path d="M17.257 18.743L10.61 12.096L12.096 10.61L18.743 17.257Z" fill={accentColor} />
  </>
);

/** The icon of an entry in the menu for adding things. */
export function MenuIcon({
  icon,
  iconColor,
  accentColor,
  size = 36,
  ...rest
}: IconProps & { icon?: string }) {
  const draw = PICTURES.get(icon ?? '') ?? dial;
  return (
    <Canvas width={size} height={size} viewBox="0 0 36 36" {...rest}>
      {draw({ iconColor, accentColor })}
    </Canvas>
  );
}
