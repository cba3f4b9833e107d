import type { ColorScheme } from '#/platform/device';
import { type AppTheme, type ThemeColors, themes } from './themes';

/** The parts of a theme that the navigators need. The navigation container adds the default fonts. */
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

export const getDefaultTheme = (scheme?: ColorScheme | null): AppTheme =>
  scheme === 'dark' ? defaultDarkTheme : defaultLightTheme;

/**
 * Fills in missing values: themes from a remote list may lack fields, and there is no theme at all for an unknown id.
 */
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
