import { MARVO_TRANSLATIONS_URL, TRANSLATIONS_URL } from '../environment';

/** The brands for which this code builds an app. */
export const APP_VARIANTS = { tovra: 'tovra', marvo: 'marvo' } as const;
export type AppVariant = (typeof APP_VARIANTS)[keyof typeof APP_VARIANTS];

export const APP_BUNDLE_ID_MAPPING: Readonly<Partial<Record<string, AppVariant>>> = {
  'com.marvo.smartapp': APP_VARIANTS.marvo,
  'com.marvo.smartapp.beta': APP_VARIANTS.marvo,
  'com.pelmora.tovra': APP_VARIANTS.tovra,
  'com.pelmora.tovra.beta': APP_VARIANTS.tovra,
};

const servers: Readonly<Record<AppVariant, string>> = {
  tovra: TRANSLATIONS_URL,
  marvo: MARVO_TRANSLATIONS_URL,
};

/** Returns the base address of a variant's translation server, with a slash at its end. */
export function getI18nEndpoint(variant: AppVariant | undefined): string {
  const server = variant && servers[variant];
  if (!server) throw new Error('Translation endpoint not found');
  return `${server}/`;
}
