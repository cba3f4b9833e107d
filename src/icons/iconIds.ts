import { devicesMapping } from '#/core/appConfig/devicesMapping';

const LAMP_SHAPES = ['e27', 'e14', 'g95', 'gu10', 'strip'] as const;
export type LampShape = (typeof LAMP_SHAPES)[number];

/** Returns the lamp shape that the name of the product's picture contains. By default, this is the E27 bulb. */
export function lampShapeOf(productId: string | undefined): LampShape {
  const picture = devicesMapping.find((entry) => entry.productId === productId)?.uri;
  return LAMP_SHAPES.find((shape) => picture?.includes(shape)) ?? 'e27';
}

export const MenuIcons = {
  add_room: 'add_room',
  add_device: 'add_device',
  add_group: 'add_group',
  add_timer: 'add_timer',
  add_routine: 'add_routine',
  add_automation: 'add_automation',
  add_aquarium: 'add_aquarium',
} as const;
