import type { ColorScheme } from '#/platform/device';
import { type AppTheme, type ThemeColors, themes } from './themes';

/** What the navigators need of a theme; the navigation container adds the toolkit's fonts. */
export interface NavigationTheme {
  id: string;
  name: string;
  dark: boolean;
  isNavigationAnimationEnable: boolean;
  colors: ThemeColors;
}

const defaultLightTheme = themes.find((theme) => theme.isDefaultLightTheme) as AppTheme;
const defaultDarkTheme = themes.find((theme) => theme.isDefaultDarkTheme) as AppTheme;

export const LightTheme = defaultLightTheme.colors;
export const DarkTheme = defaultDarkTheme.colors;

/** The built-in theme of a phone whose user has chosen none. */
export const getDefaultTheme = (scheme?: ColorScheme | null): AppTheme =>
  scheme === 'dark' ? defaultDarkTheme : defaultLightTheme;

/** Remote theme lists may leave fields out, and an unknown id has no entry at all. */
export function generateNavigationTheme(theme?: Partial<AppTheme>): NavigationTheme {
  return {
    id: theme?.id || '1',
    name: theme?.name || 'Tovra Light',
    dark: theme?.isDark === true,
    isNavigationAnimationEnable: theme?.isNavigationAnimationEnable ?? true,
    colors: { ...(theme?.colors ?? LightTheme) },
  };
}

export const getDefaultThemeByDeviceColorScheme = (scheme?: ColorScheme | null): NavigationTheme =>
  generateNavigationTheme(getDefaultTheme(scheme));
