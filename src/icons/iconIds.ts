import { devicesMapping } from '#/core/appConfig/devicesMapping';

const LAMP_SHAPES = ['e27', 'e14', 'g95', 'gu10', 'strip'] as const;
export type LampShape = (typeof LAMP_SHAPES)[number];

/** The shape that the name of the product's picture holds. Every product without one shows the E27 bulb. */
export function lampShapeOf(productId: string | undefined): LampShape {
  const picture = devicesMapping.find((entry) => entry.productId === productId)?.uri;
  return LAMP_SHAPES.find((shape) => picture?.includes(shape)) ?? 'e27';
}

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
