/*
 * Defines the icons for choosing colours. The wheel and the temperature slider are discs of radius
 * 18 around (20, 20), assembled from coloured pieces. Their shared border is drawn after the
 * pieces, to cover the outer edges, and the controls come last.
 */
import { Import, Palette } from 'lucide';
import { picture } from './drawing/Drawing';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle, rect } from './drawing/paths';
import { area, fill, line, onDisc, place, type Shape } from './drawing/shapes';

const SIZE = 40;
const WHEEL = [
  '#FF5A5A',
  '#FF9F43',
  '#FFD93D',
  '#7ED957',
  '#2DC9A4',
  '#38B6FF',
  '#4B7BF5',
  '#9B6BF2',
  '#F25CC1',
] as const;
const TEMPERATURES = ['#FF9A3D', '#FFC27A', '#FFE9C9', '#EAF2FF', '#BBD6FF'] as const;

function wedge(index: number): Shape {
  const point = (at: number) => {
    const angle = (2 * Math.PI * at) / WHEEL.length;
    return `${(20 + 18 * Math.sin(angle)).toFixed(2)} ${(20 - 18 * Math.cos(angle)).toFixed(2)}`;
  };
  // Each wedge reaches 3 percent into the next one, so that no gap shows between them. The last
  // wedge ends at 9.03, which wraps around past the top.
  return fill(`M20 20L${point(index)}A18 18 0 0 1 ${point(index + 1.03)}Z`, WHEEL[index]!);
}

/** Returns one of the vertical bands from warm to cold white. */
function band(index: number): Shape {
  // Returns the x of a band's edge and half the disc's height there, by Pythagoras. Edge 1 has x =
  // -10.8 from the middle, which gives 9.2 and 14.4.
  const edge = (at: number) => {
    const x = (36 * at) / TEMPERATURES.length - 18;
    return [20 + x, Math.sqrt(18 ** 2 - x ** 2)] as const;
  };
  // Bands overlap as well, but the last must stop at the disc's rim: beyond it, the square root of
  // a negative number would put NaN into the path.
  const [[left, fromMiddle], [right, toMiddle]] = [
    edge(index),
    edge(Math.min(index + 1.05, TEMPERATURES.length)),
  ];
  return fill(
    `M${left} ${20 - fromMiddle}A18 18 0 0 1 ${right} ${20 - toMiddle}V${20 + toMiddle}A18 18 0 0 1 ${left} ${20 + fromMiddle}Z`,
    TEMPERATURES[index]!,
  );
}

const border = line(circle(20, 20, 18), FIXED_COLORS.slate, 1.5);

export const SwitchColorWheel = picture(
  () => [
    ...WHEEL.map((_, index) => wedge(index)),
    border,
    area(circle(20, 20, 7), FIXED_COLORS.paper, FIXED_COLORS.slate, 1.5),
  ],
  SIZE,
);

/**
 * The track is a wide dark line under a narrower light one, which leaves a rim of 1.5 units, as
 * wide as the border.
 */
export const SwitchTemperatureSlider = picture(
  () => [
    ...TEMPERATURES.map((_, index) => band(index)),
    border,
    line('M9 20h22', FIXED_COLORS.slate, 5.5),
    line('M9 20h22', FIXED_COLORS.paper, 2.5),
    area(circle(16, 20, 5), FIXED_COLORS.paper, FIXED_COLORS.slate, 1.5),
  ],
  SIZE,
);

/** The icon of the button that switches from the colour wheel or the temperature slider to tiles. */
export const SwitchCard = picture(
  () => [
    fill(circle(20, 20, 18), 'cardColor'),
    border,
    fill(rect(10.5, 10.5, 8.5, 8.5, 2), 'primaryColor'),
    fill(rect(21, 10.5, 8.5, 8.5, 2), FIXED_COLORS.coral),
    fill(rect(10.5, 21, 8.5, 8.5, 2), FIXED_COLORS.blue),
    fill(rect(21, 21, 8.5, 8.5, 2), FIXED_COLORS.green),
  ],
  SIZE,
);

export const RGBIcon = picture(
  () => onDisc([line(`${circle(12, 8, 6)}${circle(7.8, 15.2, 6)}${circle(16.2, 15.2, 6)}`)], SIZE, 1.1),
  SIZE,
);

/**
 * The palette is shrunk and moved to the upper left, away from the plus sign in the lower right
 * corner.
 */
export const AddColorEffectIcon = picture(() => [
  ...place([line(Palette)], -1, -1, 0.9),
  line('M19.5 16v7M16 19.5h7'),
]);
export const ImportColorEffectIcon = picture(() => [line(Import)]);
