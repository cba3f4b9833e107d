import { ProductIds } from '#/core/productIds';

export type LampShape = 'e27' | 'e14' | 'g95' | 'gu10' | 'strip';

const LAMP_SHAPES = new Map<string, LampShape>([
  [ProductIds.E27, 'e27'],
  [ProductIds.E27_DEV, 'e27'],
  [ProductIds.E27_RGB, 'e27'],
  [ProductIds.E27_RGB_DEV, 'e27'],
  [ProductIds.E14, 'e14'],
  [ProductIds.E14_DEV, 'e14'],
  [ProductIds.E14_RGB, 'e14'],
  [ProductIds.E14_RGB_DEV, 'e14'],
  [ProductIds.G95, 'g95'],
  [ProductIds.G95_DEV, 'g95'],
  [ProductIds.GU10, 'gu10'],
  [ProductIds.GU10_DEV, 'gu10'],
  [ProductIds.GU10_RGB, 'gu10'],
  [ProductIds.GU10_RGB_DEV, 'gu10'],
  [ProductIds.LED_STRIP_RGBCW, 'strip'],
  [ProductIds.LED_STRIP_RGBCW_DEV, 'strip'],
]);

/** Every product without a lamp shape of its own shows the E27 bulb. */
export const lampShapeOf = (productId: string | undefined): LampShape =>
  LAMP_SHAPES.get(productId ?? '') ?? 'e27';

/** The entries of the add menu, which name their icons by these ids. */
export const MenuIcons = {
  add_room: 'add_room',
  add_device: 'add_device',
  add_group: 'add_group',
  add_timer: 'add_timer',
  add_routine: 'add_routine',
  add_automation: 'add_automation',
  add_aquarium: 'add_aquarium',
} as const;
