import type { PhoneFacts } from '../../phone/calls';
import { callPhone } from './phoneLink';

export type ColorScheme = 'light' | 'dark';

export const getPhoneFacts = (): Promise<PhoneFacts> => callPhone('facts');

/** The user's languages, best first, such as "de-DE"; none where there is no browser. */
export const getPreferredLocales = (): readonly string[] => globalThis.navigator?.languages ?? [];

const darkScheme = () => window.matchMedia('(prefers-color-scheme: dark)');

export const getColorScheme = (): ColorScheme => (darkScheme().matches ? 'dark' : 'light');

export function onColorSchemeChange(listener: (scheme: ColorScheme) => void): () => void {
  const query = darkScheme();
  const tell = () => listener(getColorScheme());
  query.addEventListener('change', tell);
  return () => query.removeEventListener('change', tell);
}

export { getTimeZone } from './timeZone';
