import { z } from 'zod';
import { listOfReadable } from '#/core/listOfReadable';

export const HOME_SCREEN_WIDGET_CATEGORY = 'homescreen';
export const DETAIL_SCREEN_WIDGET_CATEGORY = 'detailscreen';

/** One capability of a product and the key under which its value travels in device messages. */
const deviceTraitSchema = z.looseObject({
  trait: z.string(),
  msg_key: z.string(),
  /** Lowest firmware that offers the trait; every firmware does when it is absent or empty. */
  min_firmware: z.string().nullish(),
});

const widgetSchema = z.looseObject({
  widget: z.string(),
  category: z.string(),
});

/**
 * What the app reads of a configuration; everything else in the cloud's record is kept as it is. A trait or a
 * widget that nobody could use is left out.
 */
export const productConfigSchema = z.looseObject({
  productId: z.string().min(1),
  deviceTypeId: z.string(),
  deviceTraits: listOfReadable(deviceTraitSchema),
  widgets: listOfReadable(widgetSchema),
});

export type DeviceTrait = z.infer<typeof deviceTraitSchema>;
export type WidgetConfig = z.infer<typeof widgetSchema>;
export type ProductConfig = z.infer<typeof productConfigSchema>;

/** Stands for a product whose configuration neither the cloud nor the app itself could give. */
export interface ErrorDeviceConfig {
  productId: string;
  error: true;
}

export type StoredDeviceConfig = ProductConfig | ErrorDeviceConfig;

export const isErrorDeviceConfig = (
  config: StoredDeviceConfig | null | undefined,
): config is ErrorDeviceConfig => !!config && 'error' in config;

export const isSuccessDeviceConfig = (
  config: StoredDeviceConfig | null | undefined,
): config is ProductConfig => !!config && 'widgets' in config;

/** A product's trait; an error record lists none. */
export const findTrait = (
  config: StoredDeviceConfig | undefined,
  traitId: string,
): DeviceTrait | undefined =>
  config && !isErrorDeviceConfig(config)
    ? config.deviceTraits.find(({ trait }) => trait === traitId)
    : undefined;
