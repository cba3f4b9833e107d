import { Import, Palette } from 'lucide';
import { picture } from './Drawing';
import { onDisc } from './interfaceIcons';
import { OWN } from './ownColors';
import { circle, rect } from './paths';
import { fill, line, place, type Shape } from './shapes';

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
  return fill(`M20 20L${point(index)}A18 18 0 0 1 ${point(index + 1.03)}Z`, WHEEL[index]!);
}

const border = line(circle(20, 20, 18), OWN.slate, 1.5);

export const SwitchColorWheel = picture(
  () => [
    ...WHEEL.map((_, index) => wedge(index)),
    border,
    fill(circle(20, 20, 7), OWN.paper),
    line(circle(20, 20, 7), OWN.slate, 1.5),
  ],
  SIZE,
);

export const SwitchTemperatureSlider = picture(
  () => [
    ...TEMPERATURES.map((color, index) => fill(rect(5 + index * 6, 14, 6.2, 12), color)),
    line(rect(4, 13, 32, 14, 7), OWN.slate, 1.5),
    fill(circle(25, 20, 9), OWN.paper),
    line(circle(25, 20, 9), OWN.slate, 1.5),
  ],
  SIZE,
);

/** The preset colours as cards. */
export const SwitchCard = picture(
  () => [
    fill(circle(20, 20, 18), 'cardColor'),
    border,
    fill(rect(10.5, 10.5, 8.5, 8.5, 2), 'primaryColor'),
    fill(rect(21, 10.5, 8.5, 8.5, 2), OWN.coral),
    fill(rect(10.5, 21, 8.5, 8.5, 2), OWN.blue),
    fill(rect(21, 21, 8.5, 8.5, 2), OWN.green),
  ],
  SIZE,
);

export const RGBIcon = picture(
  () => onDisc([line(`${circle(12, 8, 5)}${circle(8, 15, 5)}${circle(16, 15, 5)}`)], SIZE),
  SIZE,
);

export const AddColorEffectIcon = picture(() => [
  ...place([line(Palette)], -1, -1, 0.9),
  line('M19.5 16v7M16 19.5h7'),
]);
export const ImportColorEffectIcon = picture(() => [line(Import)]);
