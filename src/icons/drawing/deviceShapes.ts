import type { LampShape } from '../iconIds';
import { circle, rect } from './paths';
import { area, fill, line, type Paint, type Shape } from './shapes';

/** The size of the grid for line drawings of the products. All icons that show a product share these drawings. */
export const DEVICE_GRID = 40;

const LAMPS: Record<LampShape, { glass: string; base: string }> = {
  e27: {
    glass: 'M20 4a11 11 0 0 1 7.2 19.3c-1.7 1.5-2.7 3.2-2.7 5.7h-9c0-2.5-1-4.2-2.7-5.7A11 11 0 0 1 20 4Z',
    base: 'M16 32.5h8M18 36h4',
  },
  e14: {
    glass:
      'M20 3.5c4.3 4.5 6.5 8.5 6.5 13 0 4.5-1.5 7.5-3.5 9.5V29h-6v-3c-2-2-3.5-5-3.5-9.5 0-4.5 2.2-8.5 6.5-13Z',
    base: 'M17 32.5h6M18.5 36h3',
  },
  g95: {
    glass: 'M15.5 29v-1.9a12.8 12.8 0 1 1 9 0V29Z',
    base: 'M16 32.5h8M18 36h4M20 29V22l-3.5-6 3.5 2.5 3.5-2.5L20 22',
  },
  gu10: {
    glass: 'M7 8h26c0 8.5-4.5 12.5-8 15v4H15v-4c-3.5-2.5-8-6.5-8-15Z',
    base: 'M12.5 13h15M16.5 27v6M23.5 27v6',
  },
  strip: {
    glass: `${circle(18, 18, 14)}${circle(18, 18, 7)}`,
    base: 'M18 32h17v-7.5H30.5M18 7.5v.1M25.5 10.5v.1M28.5 18v.1M25.5 25.5v.1M10.5 25.5v.1M7.5 18v.1M10.5 10.5v.1',
  },
};

/** With `light`, the lamp's glass has that colour. */
export const lamp = (shape: LampShape, paint: Paint = 'iconColor', light?: Paint): Shape[] => [
  light ? area(LAMPS[shape].glass, light, paint) : line(LAMPS[shape].glass, paint),
  line(LAMPS[shape].base, paint),
];

/** Returns the shapes of the robot vacuum from above, with its bumper at the top and `face` in the middle. */
export const vacuum = (paint: Paint = 'iconColor', face: readonly Shape[] = VACUUM_EYE(paint)): Shape[] => [
  line(`${circle(20, 20, 16)}M8.5 17a12 12 0 0 1 23 0`, paint),
  ...face,
];
const VACUUM_EYE = (paint: Paint) => [line(circle(20, 21.5, 4), paint)];

/** Returns the shapes of the air purifier, a round tower. Its ring of light shows the air quality. */
export const purifier = (paint: Paint = 'iconColor', light?: Paint): Shape[] => [
  ...(light ? [fill(rect(9, 11, 22, 5), light)] : []),
  line(`${rect(9, 4, 22, 32, 5)}M9 11h22M9 16h22M15 21.5v8.5M20 21.5v8.5M25 21.5v8.5M15.5 7.5h9`, paint),
];

/** The two blades of light that form the LED shield of the partner Vanteri. */
export const SHIELD_BLADES = ['M5 4L17.5 9.5V35.5L10 27.5Z', 'M35 4L22.5 9.5V35.5L30 27.5Z'] as const;
export const shield = (paint: Paint = 'iconColor'): Shape[] =>
  SHIELD_BLADES.map((blade) => line(blade, paint));

/** Returns the shapes of the pet fountain: a bowl on a tank, with water rising from it. */
export const fountain = (paint: Paint = 'iconColor', water?: Paint): Shape[] => [
  ...(water ? [fill('M4 19h32l-1.2 6H5.2Z', water)] : []),
  line(
    'M4 19h32l-3.3 15.2A2.3 2.3 0 0 1 30.5 36h-21a2.3 2.3 0 0 1-2.2-1.8ZM5.3 25h29.4M20 19V8M20 8c0-2.5-4.5-3.5-6 .5L13 14M20 8c0-2.5 4.5-3.5 6 .5L27 14',
    paint,
  ),
];
