import type { TFunction } from 'i18next';

/** The lowest saturation at which a colour doesn't look white. */
export const MIN_SATURATION = 0.1;

/** The names of the hues, with the degree at which each one ends. After pink, the hues are red again. */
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

/** Returns a colour's name, hue and saturation for screen readers. */
export function describeColor(hue: number, saturation: number, t: TFunction): string {
  const name = saturation < MIN_SATURATION ? 'white' : (hues.find(([end]) => hue < end)?.[1] ?? 'red');
  return t('spoken:color', {
    name: t(`spoken:colors:${name}`),
    hue: Math.round(hue),
    saturation: Math.round(saturation * 100),
  });
}
