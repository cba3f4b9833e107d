import { z } from 'zod';
import { listOfValid } from '#/core/listOfValid';

export const HOME_SCREEN_WIDGET_CATEGORY = 'homescreen';
export const DETAIL_SCREEN_WIDGET_CATEGORY = 'detailscreen';

/** A capability of a product, and the key of its value in device messages. */
const deviceTraitSchema = z.looseObject({
  trait: z.string(),
  msg_key: z.string(),
  /** The oldest firmware with this trait. If it is missing or empty, every firmware has the trait. */
  min_firmware: z.string().nullish(),
});

const widgetSchema = z.looseObject({
  widget: z.string(),
  category: z.string(),
});

/**
 * The fields that the app reads. All other fields in the cloud's record are kept. Traits and widgets that can't be read
 * are left out.
 */
export const productConfigSchema = z.looseObject({
  productId: z.string().min(1),
  deviceTypeId: z.string(),
  deviceTraits: listOfValid(deviceTraitSchema),
  widgets: listOfValid(widgetSchema),
});

export type DeviceTrait = z.infer<typeof deviceTraitSchema>;
export type WidgetConfig = z.infer<typeof widgetSchema>;
export type ProductConfig = z.infer<typeof productConfigSchema>;

/** Stored instead of a configuration if neither the cloud nor the app itself could provide one. */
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

export const findTrait = (
  config: StoredDeviceConfig | undefined,
  traitId: string,
): DeviceTrait | undefined =>
  config && !isErrorDeviceConfig(config)
    ? config.deviceTraits.find(({ trait }) => trait === traitId)
    : undefined;
