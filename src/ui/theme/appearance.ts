import { createContext, useContext } from 'react';
import { getThemesFromConfig } from '#/core/appSlice';
import { getState } from '#/core/store/storeAccess';
import { DarkTheme, getDefaultTheme, LightTheme } from '#/core/themes/navigationTheme';
import type { AppTheme, ThemeColors } from '#/core/themes/themes';
import { getColorScheme } from '#/platform/device';
import { useThemeManager } from './themeManager';

export interface Appearance {
  selectedTheme: AppTheme;
  /** The colours of every theme in force, by theme id. */
  themes: Readonly<Record<string, ThemeColors>>;
}

/** The theme list in force, so that everything redraws together when another one arrives. */
export const ThemeListContext = createContext<readonly AppTheme[] | null>(null);

const colorsOfLists = new WeakMap<readonly AppTheme[], Record<string, ThemeColors>>();

/** A remote list may lack the two default themes; the crash screen still needs their colours. */
function colorsById(list: readonly AppTheme[]): Record<string, ThemeColors> {
  let byId = colorsOfLists.get(list);
  if (!byId) {
    byId = { '1': LightTheme, '2': DarkTheme };
    for (const { id, colors } of list) if (colors) byId[id] = colors;
    colorsOfLists.set(list, byId);
  }
  return byId;
}

/** Reads the theme of the component that is drawing, also outside the theme manager. */
export function useAppearance(): Appearance {
  const { themeId } = useThemeManager();
  const list = useContext(ThemeListContext) ?? getThemesFromConfig(getState());
  return {
    selectedTheme: list.find(({ id }) => id === themeId) ?? getDefaultTheme(getColorScheme()),
    themes: colorsById(list),
  };
}
