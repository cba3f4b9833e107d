import { createContext, useContext } from 'react';

export interface ThemeManager {
  themeId?: string;
  /** Absent, like the id, outside the theme manager. */
  isDark?: boolean;
  /** Applies a theme at once and remembers the choice; fails when it cannot be stored. */
  onChangeTheme(themeId: string): Promise<void>;
}

export const ThemeManagerContext = createContext<ThemeManager>({ onChangeTheme: async () => {} });

export const useThemeManager = (): ThemeManager => useContext(ThemeManagerContext);
