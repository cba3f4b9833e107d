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
import { setWindowColor } from '#/platform/windowColor';
import { ThemeListContext } from './appearance';
import { ThemeManagerContext } from './themeManager';

/** Resolves to the id of the skin that the user chose last, or to null if there is none. */
export const readChosenSkin = (): Promise<string | null> =>
  appAsyncStorage.getItem(ASYNC_STORAGE_THEME_MODE).catch((error) => {
    warnS('ThemeProvider', 'The chosen theme could not be read', error);
    return null;
  });

interface ThemeProviderProps {
  /** The promise of an earlier call to `readChosenSkin`. Reading the skin early makes the first render faster. */
  chosenSkin?: Promise<string | null>;
  children: ReactNode;
}

/** Renders nothing until the theme is known. */
export function ThemeProvider({ chosenSkin, children }: ThemeProviderProps) {
  const colorScheme = useSyncExternalStore(onColorSchemeChange, getColorScheme);
  const themes = useSelector(getThemesFromConfig);
  const [selected, setSelected] = useState<{ themeId: string; isDark: boolean }>();
  const firstRead = useRef(chosenSkin);

  /** Incremented when a theme is chosen or read from storage, so that a slow read doesn't undo a newer choice. */
  const latestRequest = useRef(0);

  const apply = useCallback((theme: NavigationTheme) => {
    setSelected({ themeId: theme.id, isDark: theme.dark });
    StatusBar.setBarStyle(theme.dark ? 'light-content' : 'dark-content', true);
    setWindowColor(theme.colors.backgroundSecondary);
  }, []);

  useEffect(() => {
    const request = ++latestRequest.current;
    const read = firstRead.current ?? readChosenSkin();
    firstRead.current = undefined;
    void read.then((stored) => {
      if (request !== latestRequest.current) return;
      apply(stored ? getThemeById(stored)(getState()) : getDefaultThemeByDeviceColorScheme(colorScheme));
    });
  }, [colorScheme, apply]);

  const { themeId, isDark } = selected ?? {};
  const manager = useMemo(
    () => ({
      themeId,
      isDark,
      async onChangeTheme(id: string) {
        latestRequest.current++;
        apply(getThemeById(id)(getState()));
        await appAsyncStorage.setItem(ASYNC_STORAGE_THEME_MODE, id);
      },
    }),
    [themeId, isDark, apply],
  );

  if (!selected) return null;
  return (
    <ThemeListContext value={themes}>
      <ThemeManagerContext value={manager}>{children}</ThemeManagerContext>
    </ThemeListContext>
  );
}
