import { createContext, useContext } from 'react';
import { getThemesFromConfig } from '#/core/appSlice';
import { getState } from '#/core/store/storeAccess';
import { DarkTheme, getDefaultTheme, LightTheme } from '#/core/themes/navigationTheme';
import type { AppTheme, ThemeColors } from '#/core/themes/themes';
import { getColorScheme } from '#/platform/device';
import { useThemeManager } from './themeManager';

export interface Appearance {
  selectedTheme: AppTheme;
  /** The colours of all current themes, by theme id. */
  themes: Readonly<Record<string, ThemeColors>>;
}

/** The current list of themes. The context makes all components switch to a new list in the same render. */
export const ThemeListContext = createContext<readonly AppTheme[] | null>(null);

const colorsOfLists = new WeakMap<readonly AppTheme[], Record<string, ThemeColors>>();

/**
 * The default themes are always included, because the crash screen needs their colours, and a list from the cloud may
 * lack them.
 */
function colorsById(list: readonly AppTheme[]): Record<string, ThemeColors> {
  let byId = colorsOfLists.get(list);
  if (!byId) {
    byId = { '1': LightTheme, '2': DarkTheme };
    for (const { id, colors } of list) if (colors) byId[id] = colors;
    colorsOfLists.set(list, byId);
  }
  return byId;
}

/** Also works outside the theme provider. */
export function useAppearance(): Appearance {
  const { themeId } = useThemeManager();
  const list = useContext(ThemeListContext) ?? getThemesFromConfig(getState());
  return {
    selectedTheme: list.find(({ id }) => id === themeId) ?? getDefaultTheme(getColorScheme()),
    themes: colorsById(list),
  };
}
