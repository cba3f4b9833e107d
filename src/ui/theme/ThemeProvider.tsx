import {
  type ReactNode,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { StatusBar } from 'react-native';
import { useSelector } from 'react-redux';
import { getThemeById, getThemesFromConfig } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { warnS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { getDefaultThemeByDeviceColorScheme, type NavigationTheme } from '#/core/themes/navigationTheme';
import { ASYNC_STORAGE_THEME_MODE } from '#/core/themes/themes';
import { getColorScheme, onColorSchemeChange } from '#/platform/device';
import { setWindowColour } from '#/platform/windowColour';
import { ThemeListContext } from './appearance';
import { ThemeManagerContext } from './themeManager';

/** Keeps the selected theme for everything inside it. */
export function ThemeProvider({ children }: { children: ReactNode }) {
  const colorScheme = useSyncExternalStore(onColorSchemeChange, getColorScheme);
  const themes = useSelector(getThemesFromConfig);
  const [selected, setSelected] = useState<{ themeId: string; isDark?: boolean }>(() => ({
    themeId: getDefaultThemeByDeviceColorScheme(colorScheme).id,
  }));

  /** Counts choices and reads: a slow read must not undo what the user chose meanwhile. */
  const latest = useRef(0);

  const apply = useCallback((theme: NavigationTheme) => {
    setSelected({ themeId: theme.id, isDark: theme.dark });
    StatusBar.setBarStyle(theme.dark ? 'light-content' : 'dark-content', true);
    setWindowColour(theme.colors.backgroundSecondary);
  }, []);

  useEffect(() => {
    const turn = ++latest.current;
    appAsyncStorage
      .getItem(ASYNC_STORAGE_THEME_MODE)
      .catch((error) => warnS('ThemeProvider', 'The chosen theme could not be read', error))
      .then((stored) => {
        if (turn !== latest.current) return;
        apply(stored ? getThemeById(stored)(getState()) : getDefaultThemeByDeviceColorScheme(colorScheme));
      });
  }, [colorScheme, apply]);

  const { themeId, isDark } = selected;
  const manager = useMemo(
    () => ({
      themeId,
      isDark,
      async onChangeTheme(id: string) {
        latest.current++;
        apply(getThemeById(id)(getState()));
        await appAsyncStorage.setItem(ASYNC_STORAGE_THEME_MODE, id);
      },
    }),
    [themeId, isDark, apply],
  );

  return (
    <ThemeListContext value={themes}>
      <ThemeManagerContext value={manager}>{children}</ThemeManagerContext>
    </ThemeListContext>
  );
}
