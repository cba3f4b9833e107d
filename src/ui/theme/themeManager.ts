import { createContext, useContext } from 'react';

export interface ThemeManager {
  themeId?: string;
  /** Missing outside the theme provider, like `themeId`. */
  isDark?: boolean;
  /** Applies a theme immediately and stores the choice. Rejects if the choice can't be stored. */
  onChangeTheme(themeId: string): Promise<void>;
}

export const ThemeManagerContext = createContext<ThemeManager>({ onChangeTheme: async () => {} });

export const useThemeManager = (): ThemeManager => useContext(ThemeManagerContext);
