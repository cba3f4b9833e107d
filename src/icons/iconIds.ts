/** Ids by which records and menus name an icon. The package keeps them itself and imports no other table. */

export const ProductIds = {
  ZR2: '@tovra.cleaning.zr2',
  ZR2_DEV: '@tovra.cleaning.zr2-dev',
  ZR2_DEV_EVK: '@tovra.cleaning.zr2.w600.evk1.2-dev',
  E27: '@tovra.lighting.cw-ww.e27',
  E27_DEV: '@tovra.lighting.cw-ww.e27-dev',
  E27_RGB: '@tovra.lighting.rgb-cw-ww.e27',
  E27_RGB_DEV: '@tovra.lighting.rgb-cw-ww.e27-dev',
  GU10: '@tovra.lighting.cw-ww.gu10',
  GU10_DEV: '@tovra.lighting.cw-ww.gu10-dev',
  GU10_RGB: '@tovra.lighting.rgb-cw-ww.gu10',
  GU10_RGB_DEV: '@tovra.lighting.rgb-cw-ww.gu10-dev',
  E14: '@tovra.lighting.cw-ww.e14',
  E14_DEV: '@tovra.lighting.cw-ww.e14-dev',
  E14_RGB: '@tovra.lighting.rgb-cw-ww.e14',
  E14_RGB_DEV: '@tovra.lighting.rgb-cw-ww.e14-dev',
  G95: '@tovra.lighting.cw-ww.g95',
  G95_DEV: '@tovra.lighting.cw-ww.g95-dev',
  LED_STRIP_RGBCW: '@tovra.lighting.tr-vqmx5.rgbcw',
  LED_STRIP_RGBCW_DEV: '@tovra.lighting.tr-vqmx5.rgbcw-dev',
  VANTERI_BLACK_SHIELD: '@pmr.vanteri.black.ledshield.rgb',
  VANTERI_BLACK_SHIELD_DEV: '@pmr.vanteri.black.ledshield.rgb-dev',
  VANTERI_BLACK_SHIELD_DEV2: '@pmr.vanteri.black.ledshield.rgb-dev2',
  W600: '@tovra.lighting.w600.evk1.2-dev',
  AIR_PUVRA_DEV: '@tovra.cleaning.airpurifier1-dev',
  AIR_PUVRA: '@tovra.cleaning.airpurifier1',
} as const;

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

export const MenuIcons = {
  add_room: 'add_room',
  add_device: 'add_device',
  add_group: 'add_group',
  add_timer: 'add_timer',
  add_routine: 'add_routine',
  add_automation: 'add_automation',
  add_aquarium: 'add_aquarium',
} as const;
