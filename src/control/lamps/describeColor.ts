import type { TFunction } from 'i18next';

/** Less colourful than this is white to the eye. */
export const PALEST = 0.1;

/** Up to which degree of the wheel a colour goes by its name; behind the last one it is red again. */
const hues: readonly [end: number, name: string][] = [
  [15, 'red'],
  [45, 'orange'],
  [70, 'yellow'],
  [160, 'green'],
  [200, 'turquoise'],
  [255, 'blue'],
  [290, 'violet'],
  [345, 'pink'],
];

/** What a screen reader says of a colour: its name, and where it lies on the wheel. */
export function describeColor(hue: number, saturation: number, t: TFunction): string {
  const name = saturation < PALEST ? 'white' : (hues.find(([end]) => hue < end)?.[1] ?? 'red');
  return t('spoken:color', {
    name: t(`spoken:colors:${name}`),
    hue: Math.round(hue),
    saturation: Math.round(saturation * 100),
  });
}
