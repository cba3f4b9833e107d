import type { PhoneFacts } from '../../phone/calls';
import { callPhone } from './phoneLink';

export type ColorScheme = 'light' | 'dark';

export const getPhoneFacts = (): Promise<PhoneFacts> => callPhone('facts');

/** The user's languages, such as "de-DE", preferred ones first. Empty outside a browser. */
export const getPreferredLocales = (): readonly string[] => globalThis.navigator?.languages ?? [];

const darkScheme = () => window.matchMedia('(prefers-color-scheme: dark)');

export const getColorScheme = (): ColorScheme => (darkScheme().matches ? 'dark' : 'light');

export function onColorSchemeChange(listener: (scheme: ColorScheme) => void): () => void {
  const query = darkScheme();
  const notify = () => listener(getColorScheme());
  query.addEventListener('change', notify);
  return () => query.removeEventListener('change', notify);
}

export { getTimeZone } from './timeZone';
