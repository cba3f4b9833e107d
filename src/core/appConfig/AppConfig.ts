import { z } from 'zod';
import { listOfValid } from '../listOfValid';
import { maybe } from '../maybe';
import { DarkTheme, LightTheme } from '../themes/navigationTheme';
import type { AppTheme } from '../themes/themes';

const textOrEmpty = z.string().catch('');
/** A label that is missing in one language is empty there. */
const labelSchema = z.object({ de: textOrEmpty, en: textOrEmpty }).catch({ de: '', en: '' });

const newsCardSchema = z.object({
  id: z.number(),
  title: z.string(),
  description: z.string(),
  shopURL: maybe(z.string()),
  iconName: maybe(z.string()),
  imageURL: z.string(),
});

const namedColorSchema = z.object({
  id: z.number(),
  /** "#" and six hexadecimal digits. */
  color: z.string().regex(/^#[0-9a-f]{6}$/i),
  label: labelSchema,
});

const temperaturePresetSchema = z.object({
  id: z.number(),
  kelvin: z.number(),
  label: labelSchema,
  g95: maybe(z.boolean()),
  other: maybe(z.boolean()),
});

const natureSoundSchema = z.object({
  /** Part of the file name under which the phone stores the sound. */
  id: z.int(),
  title: labelSchema,
  description: labelSchema,
  soundURL: z.string(),
  /** Empty if there is no picture. */
  thumbnailURL: textOrEmpty,
  thumbnailURLDark: maybe(z.string()),
  arstiste: maybe(z.record(z.string(), z.string())),
});

/** How a product appears during the setup, in the header of its screen and in its device information. */
const deviceMappingEntrySchema = z.object({
  productId: z.string(),
  discoveryName: labelSchema,
  /** During the setup, the beginning of this name determines the icon of a device. */
  deviceName: z.string(),
  manufacturer: z.string(),
  label: z.string(),
  /** The name of one of the app's own pictures. If it is missing, no picture is shown. */
  uri: maybe(z.string()),
  /** Not used by the app: the product configuration decides which features a device has. */
  featuresAvailableFrom: maybe(z.object({ fadeInFadeOut: maybe(z.string()), musicSync: maybe(z.string()) })),
});

const factoryResetHelpSchema = z.object({
  title: z.string(),
  overline: z.string(),
  headline: z.string(),
  intro: z.string(),
  /** The texts of the steps in order, with the keys "1.", "2." and so on. */
  steps: z.record(z.string(), z.string()),
  attention: z.string(),
});

const factoryResetHelpCenterSchema = z.object({
  help_center: z.object({ overline: z.string(), headline: z.string(), paragraph: z.string() }),
  products: z.record(z.string(), factoryResetHelpSchema),
});

export type NewsCard = z.infer<typeof newsCardSchema>;
export type NamedColor = z.infer<typeof namedColorSchema>;
export type TemperaturePreset = z.infer<typeof temperaturePresetSchema>;
export type NatureSound = z.infer<typeof natureSoundSchema>;
export type DeviceMappingEntry = z.infer<typeof deviceMappingEntrySchema>;
export type FactoryResetHelp = z.infer<typeof factoryResetHelpSchema>;
export type FactoryResetHelpCenter = z.infer<typeof factoryResetHelpCenterSchema>;

const isColor = (text: string): boolean => /^(#[\da-f]{6}([\da-f]{2})?|transparent)$/i.test(text);

/** Returns the colours and sizes of `given`. Missing and invalid values are replaced by those in `defaults`. */
function withDefaults<T>(defaults: T, given: unknown): T {
  if (typeof defaults === 'string')
    return typeof given === 'string' && isColor(given) ? (given as T) : defaults;
  if (typeof defaults !== 'object') return typeof given === typeof defaults ? (given as T) : defaults;
  const fields = typeof given === 'object' ? (given as Record<string, unknown> | null) : null;
  return Object.fromEntries(
    Object.entries(defaults as object).map(([key, value]) => [key, withDefaults(value, fields?.[key])]),
  ) as T;
}

const flag = maybe(z.boolean());

/**
 * Themes for a newer or older app may lack fields. Missing fields are filled in, since a missing colour would crash
 * every screen.
 */
const themeSchema = z
  .object({
    /** Part of the downloaded picture's file name. */
    id: z.string().regex(/^[\w-]+$/),
    name: z.string().catch(''),
    isDark: z.boolean().catch(false),
    isAvailable: z.boolean().catch(false),
    isNavigationAnimationEnable: flag,
    backgroundImageUrl: maybe(z.string()),
    isDefaultLightTheme: flag,
    isDefaultDarkTheme: flag,
    colors: z.unknown().optional(),
  })
  .transform(
    (theme): AppTheme => ({
      ...theme,
      colors: withDefaults(theme.isDark ? DarkTheme : LightTheme, theme.colors),
    }),
  );

const contentSchema = z.object({
  themes: listOfValid(themeSchema),
  version: maybe(z.string()),
  configBaseURL: maybe(z.string()),
  UpdateURL: maybe(z.string()),
  webViewUrl: maybe(z.string()),
  vanteriBlackDeepLink: maybe(z.string()),
  defaultUpdateInterval: maybe(z.number()),
  devicesMapping: maybe(listOfValid(deviceMappingEntrySchema)),
  apiEndPoints: maybe(z.record(z.string(), z.string())),
  mqqtEndPoints: maybe(z.record(z.string(), z.string())),
  mqqtEndPorts: maybe(z.record(z.string(), z.number())),
  customColors: maybe(listOfValid(namedColorSchema)),
  customTemperatures: maybe(listOfValid(temperaturePresetSchema)),
  spotlightProducts: maybe(listOfValid(newsCardSchema)),
  zr2PartsShopURL: maybe(z.string()),
  webviewScreens: maybe(z.array(z.string())),
  enableNatureSounds: maybe(z.boolean()),
  natureSounds: maybe(listOfValid(natureSoundSchema)),
  factorResetHelpCenter: maybe(factoryResetHelpCenterSchema),
  /** If this differs from the version that the user has last seen, the explore tab gets a badge. The default is 1. */
  currentSpotlightVersion: maybe(z.number()),
  isAlexaAppToAppLinkingEnabled: maybe(z.boolean()),
});

/** The schema of a configuration file from a server. Only the list of themes is required. */
export const remoteAppConfigSchema = contentSchema.loose();

/**
 * Content and links that can be replaced on the asset host, without a new version of the app. The field names are
 * spelled as in the files there.
 */
export type AppConfig = Partial<z.infer<typeof contentSchema>>;
