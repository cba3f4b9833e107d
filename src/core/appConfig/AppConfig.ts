import { z } from 'zod';
import { listOfReadable } from '../listOfReadable';
import { maybe } from '../maybe';
import { DarkTheme, LightTheme } from '../themes/navigationTheme';
import type { AppTheme } from '../themes/themes';

const word = z.string().catch('');
/** Some are missing in one language, and are then empty there. */
const labelSchema = z.object({ de: word, en: word }).catch({ de: '', en: '' });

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
  /** Names the downloaded file. */
  id: z.int(),
  title: labelSchema,
  description: labelSchema,
  soundURL: z.string(),
  /** "" for no picture. */
  thumbnailURL: word,
  thumbnailURLDark: maybe(z.string()),
  arstiste: maybe(z.record(z.string(), z.string())),
});

/** How a product is shown: while it is being set up, in its header and in its device information. */
const deviceMappingEntrySchema = z.object({
  productId: z.string(),
  discoveryName: labelSchema,
  /** The set-up chooses a found device's icon by the beginning of this name. */
  deviceName: z.string(),
  manufacturer: z.string(),
  label: z.string(),
  /** Name of a picture among the app's own; absent means no picture. */
  uri: maybe(z.string()),
  /** Carried along only: what a device offers is decided by its product configuration. */
  featuresAvailableFrom: maybe(z.object({ fadeInFadeOut: maybe(z.string()), musicSync: maybe(z.string()) })),
});

const factoryResetHelpSchema = z.object({
  title: z.string(),
  overline: z.string(),
  headline: z.string(),
  intro: z.string(),
  /** From "1.", "2." and so on to the step's text, in reading order. */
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

/** The colours and sizes of `given`; what is none, or missing, is as in `complete`. */
function fillIn<T>(complete: T, given: unknown): T {
  if (typeof complete === 'string')
    return typeof given === 'string' && isColor(given) ? (given as T) : complete;
  if (typeof complete !== 'object') return typeof given === typeof complete ? (given as T) : complete;
  const fields = typeof given === 'object' ? (given as Record<string, unknown> | null) : null;
  return Object.fromEntries(
    Object.entries(complete as object).map(([key, value]) => [key, fillIn(value, fields?.[key])]),
  ) as T;
}

const flag = maybe(z.boolean());

/** Lists made for a newer or older app may lack fields; a theme without a colour would crash every screen. */
const themeSchema = z
  .object({
    /** Names the file of the downloaded picture. */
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
      colors: fillIn(theme.isDark ? DarkTheme : LightTheme, theme.colors),
    }),
  );

const contentSchema = z.object({
  themes: listOfReadable(themeSchema),
  version: maybe(z.string()),
  configBaseURL: maybe(z.string()),
  UpdateURL: maybe(z.string()),
  webViewUrl: maybe(z.string()),
  vanteriBlackDeepLink: maybe(z.string()),
  defaultUpdateInterval: maybe(z.number()),
  devicesMapping: maybe(listOfReadable(deviceMappingEntrySchema)),
  apiEndPoints: maybe(z.record(z.string(), z.string())),
  mqqtEndPoints: maybe(z.record(z.string(), z.string())),
  mqqtEndPorts: maybe(z.record(z.string(), z.number())),
  customColors: maybe(listOfReadable(namedColorSchema)),
  customTemperatures: maybe(listOfReadable(temperaturePresetSchema)),
  spotlightProducts: maybe(listOfReadable(newsCardSchema)),
  zr2PartsShopURL: maybe(z.string()),
  webviewScreens: maybe(z.array(z.string())),
  enableNatureSounds: maybe(z.boolean()),
  natureSounds: maybe(listOfReadable(natureSoundSchema)),
  factorResetHelpCenter: maybe(factoryResetHelpCenterSchema),
  /** Another value than the one last seen puts a badge on the explore tab; absent counts as 1. */
  currentSpotlightVersion: maybe(z.number()),
  isAlexaAppToAppLinkingEnabled: maybe(z.boolean()),
});

/** Reads a configuration that a server sent; one without a theme list is none. */
export const remoteAppConfigSchema = contentSchema.loose();

/**
 * Content and links that the asset host can replace without a new app. The spelling of the
 * field names is that of the files there.
 */
export type AppConfig = Partial<z.infer<typeof contentSchema>>;
