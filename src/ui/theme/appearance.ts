import { createContext, useContext } from 'react';
import { getThemesFromConfig } from '#/core/appSlice';
import { getState } from '#/core/store/storeAccess';
import { DarkTheme, getDefaultTheme, LightTheme } from '#/core/themes/navigationTheme';
import { makeReadable, type ReadableColors } from '#/core/themes/readableColors';
import type { AppTheme, ThemeColors } from '#/core/themes/themes';
import { getColorScheme } from '#/platform/device';
import { useThemeManager } from './themeManager';

export interface Appearance {
  selectedTheme: AppTheme;
  /** The colours of every theme in force, by theme id. */
  themes: Readonly<Record<string, ReadableColors>>;
}

/** The theme list in force, so that everything redraws together when another one arrives. */
export const ThemeListContext = createContext<readonly AppTheme[] | null>(null);

const coloursOfLists = new WeakMap<readonly AppTheme[], Record<string, ReadableColors>>();
const coloursOfThemes = new WeakMap<ThemeColors, ReadableColors>();

/** Only a theme that is drawn is worked out. */
function readable(colors: ThemeColors): ReadableColors {
  const known = coloursOfThemes.get(colors) ?? makeReadable(colors);
  coloursOfThemes.set(colors, known);
  return known;
}

/** A remote list may lack the two default themes; the crash screen still needs their colours. */
function coloursById(list: readonly AppTheme[]): Record<string, ReadableColors> {
  let colours = coloursOfLists.get(list);
  if (!colours) {
    colours = {};
    const themes = [{ id: '1', colors: LightTheme }, { id: '2', colors: DarkTheme }, ...list];
    for (const { id, colors } of themes)
      if (colors)
        Object.defineProperty(colours, id, {
          get: () => readable(colors),
          configurable: true,
          enumerable: true,
        });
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
