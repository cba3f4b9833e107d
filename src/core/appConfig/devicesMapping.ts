import type { DeviceMappingEntry } from './AppConfig';

type Row = [
  productId: string,
  en: string,
  de: string,
  deviceName: string,
  label: string,
  /** The name of a picture. For lamps, it also determines the shape of the icon (`lampShapeOf`). */
  uri: string | undefined,
  fadeInFadeOut?: string,
  musicSync?: string,
];

const entriesOf = (manufacturer: string, rows: Row[]): DeviceMappingEntry[] =>
  rows.map(([productId, en, de, deviceName, label, uri, fadeInFadeOut, musicSync]) => ({
    productId,
    discoveryName: { en, de },
    deviceName,
    manufacturer,
    label,
    ...(uri && { uri }),
    ...((fadeInFadeOut || musicSync) && {
      featuresAvailableFrom: { ...(fadeInFadeOut && { fadeInFadeOut }), ...(musicSync && { musicSync }) },
    }),
  }));

/** The product catalogue of this build. A remote app configuration has its own. */
// biome-ignore format: one product a row
export const devicesMapping: DeviceMappingEntry[] = [
  ...entriesOf('Tovra', [
    ['@pmr.lighting.rgb-cw-ww.virtual', 'Virtual Device', 'Virtueller Gerät', 'Virtual Device', 'E27 Color', undefined, 'v1.1.1.103'],
    ['@tovra.lighting.rgb-cw-ww.e27', 'E27 Color Light Bulb', 'E27 Color Lampe', 'TR-E27C', 'E27 Color', 'bulb_e27_color', 'v1.1.1.103'],
    ['@tovra.lighting.rgb-cw-ww.e27-dev', 'E27 Color Light Bulb Dev', 'E27 Color Lampe Dev', 'TR-E27C DEV', 'E27 Color', 'bulb_e27_color', 'v1.1.1.103', 'v1.1.1.2350'],
    ['@tovra.lighting.rgb-cw-ww.e14', 'E14 Color Light Bulb', 'E14 Color Lampe', 'TR-E14C', 'E14 Color', 'bulb_e14_color', 'v1.1.1.103'],
    ['@tovra.lighting.rgb-cw-ww.e14-dev', 'E14 Color Light Bulb Dev', 'E14 Color Lampe Dev', 'TR-E14C DEV', 'E14 Color', 'bulb_e14_color', 'v1.1.1.103'],
    ['@tovra.lighting.rgb-cw-ww.gu10', 'GU10 Color Spotlight', 'GU10 Color Strahler', 'TR-GU10C', 'GU10 Color', 'bulb_gu10_color', 'v1.1.1.103'],
    ['@tovra.lighting.rgb-cw-ww.gu10-dev', 'GU10 Color Spotlight Dev', 'GU10 Color Strahler Dev', 'TR-GU10C DEV', 'GU10 Color', 'bulb_gu10_color', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.e27', 'E27 White Light Bulb', 'E27 White Lampe', 'TR-E27W', 'E27', 'bulb_e27', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.e27-dev', 'E27 White Light Bulb Dev', 'E27 White Lampe Dev', 'TR-E27W DEV', 'E27', 'bulb_e27', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.e14', 'E14 White Light Bulb', 'E14 White Lampe', 'TR-E14W', 'E14', 'bulb_e14', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.e14-dev', 'E14 White Light Bulb Dev', 'E14 White Lampe Dev', 'TR-E14W DEV', 'E14', 'bulb_e14', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.gu10', 'GU10 White Spotlight', 'GU10 White Strahler', 'TR-GU10W', 'GU10', 'bulb_gu10', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.gu10-dev', 'GU10 White Spotlight Dev', 'GU10 White Strahler Dev', 'TR-GU10W DEV', 'GU10', 'bulb_gu10', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.g95', 'G95 Vintage Light Bulb', 'G95 Vintage Lampe', 'TR-G95W', 'G95 Vintage', 'bulb_g95_vintage', 'v1.1.1.103'],
    ['@tovra.lighting.cw-ww.g95-dev', 'G95 Vintage Light Bulb Dev', 'G95 Vintage Lampe Dev', 'TR-G95W DEV', 'G95 Vintage', 'bulb_g95_vintage', 'v1.1.1.103'],
    ['@tovra.lighting.tr-vqmx5.rgbcw', 'Tovra Bandix Basic', 'Tovra Bandix Basic', 'Tovra Bandix Basic', 'LED Strip', 'led_strip', 'v1.1.1.103', 'v1.1.1.103'],
    ['@tovra.lighting.tr-vqmx5.rgbcw-dev', 'Tovra Bandix Basic Dev', 'Tovra Bandix Basic Dev', 'Tovra Bandix Basic DEV', 'LED Strip', 'led_strip', 'v1.1.1.103', 'v1.1.1.103'],
    ['@tovra.cleaning.zr2', 'Puvra Vacuum Cleaner', 'Puvra Saugroboter', 'TR-ZR2', 'ZR2', 'zr2_detail'],
    ['@tovra.cleaning.zr2-dev', 'Puvra Vacuum Cleaner Dev', 'Puvra Saugroboter Dev', 'TR-ZR2 DEV', 'ZR2', 'zr2_detail'],
    ['@tovra.cleaning.zr2.w600.evk1.2-dev', 'Puvra Vacuum Cleaner Evk1.2 Dev', 'Puvra Saugroboter Evk1.2 Dev', 'TR-ZR2 DEV', 'ZR2', 'zr2_detail'],
    ['@tovra/lighting/rgb-cw-ww/e27', 'E27 Color Light Bulb', 'E27 Color Lampe', 'TR-E27C', 'E27 Color', 'bulb_e27_color', 'v1.1.1.103'],
  ]),
  ...entriesOf('LiftMyGLOW', [
    ['@pmr.vanteri.black.ledshield.rgb', 'LiftMyGLOW LED Shield', 'LiftMyGLOW LED Shield', 'LiftMyGLOW LED Shield', 'LiftMyGLOW LED Shield', 'vanteri_logo', 'v1.1.1.1301'],
    ['@pmr.vanteri.black.ledshield.rgb-dev', 'LiftMyGLOW LED Shield Dev', 'LiftMyGLOW LED Shield Dev', 'LiftMyGLOW LED Shield-dev', 'LiftMyGLOW LED Shield', 'vanteri_logo', 'v1.1.1.1301'],
  ]),
  ...entriesOf('Tovra', [
    ['@tovra.cleaning.airpurifier1', 'Air Puvra', 'Air Puvra', 'TR-PQ3', 'PQ3', 'pq3_detail', undefined, 'v0.0.0.0'],
    ['@tovra.cleaning.airpurifier1-dev', 'Air Puvra Dev', 'Air Puvra Dev', 'TR-PQ3 DEV', 'PQ3', 'pq3_detail', undefined, 'v0.0.0.0'],
    ['@tovra.drinu', 'Drinu', 'Drinu', 'TR-DRINU', 'DRINU', 'drinu_detail', undefined, 'v0.0.0.0'],
    ['@tovra.drinu-dev', 'Drinu Dev', 'Drinu Dev', 'TR-DRINU Dev', 'DRINU', 'drinu_detail', undefined, 'v0.0.0.0'],
  ]),
];
