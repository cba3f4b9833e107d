/**
 * Products that the code refers to. Other ids that devices report are valid as well: those products get their
 * configuration from the cloud. "-dev" and "-dev2" are development units.
 */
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
  AIR_PUVRA_DEV_1: '@tovra.cleaning.airpurifier1.1',
  AIR_PUVRA: '@tovra.cleaning.airpurifier1',
  PET_WATER_FOUNTAIN: '@tovra.drinu',
  PET_WATER_FOUNTAIN_DEV: '@tovra.drinu-dev',
} as const;

/** All product ids that begin with this are G95 lamps, including development units. */
export const PRODUCT_ID_G95 = ProductIds.G95;
