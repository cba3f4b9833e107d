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

const coloursOfLists = new WeakMap<readonly AppTheme[], Record<string, ThemeColors>>();

/** A remote list may lack the two default themes; the crash screen still needs their colours. */
function coloursById(list: readonly AppTheme[]): Record<string, ThemeColors> {
  let colours = coloursOfLists.get(list);
  if (!colours) {
    colours = { '1': LightTheme, '2': DarkTheme };
    for (const { id, colors } of list) if (colors) colours[id] = colors;
    coloursOfLists.set(list, colours);
  }
  return colours;
}

/** Reads the theme of the component that is drawing, also outside the theme manager. */
export function useAppearance(): Appearance {
  const { themeId } = useThemeManager();
  const list = useContext(ThemeListContext) ?? getThemesFromConfig(getState());
  return {
    selectedTheme: list.find(({ id }) => id === themeId) ?? getDefaultTheme(getColorScheme()),
    themes: coloursById(list),
  };
}
