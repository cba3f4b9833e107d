/*
 * Surrounds components with a store, safe area metrics and a theme manager, so that they can be
 * rendered outside the app. The store and the texts are set up once, when the module is loaded,
 * and are shared by all uses of `KitProviders`.
 */
import { configureStore } from '@reduxjs/toolkit';
import { type ReactNode, useMemo } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { Provider } from 'react-redux';
import { accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { provideStore, type StoreState } from '#/core/store/storeAccess';
import { themes } from '#/core/themes/themes';
import { i18n } from '#/i18n/i18n';
import { localLanguageResources } from '#/i18n/tables';
import { ThemeManagerContext } from '../theme/themeManager';

const store = configureStore({ reducer: { account: accountSlice.reducer, app: appSlice.reducer } });
// The store has only the `account` and `app` slices. The cast hides this from the compiler, and
// reading another slice gives undefined.
provideStore({ ...store, getState: () => store.getState() as unknown as StoreState });

for (const [language, texts] of Object.entries(localLanguageResources)) {
  i18n.addResourceBundle(language, 'common', texts);
}

/**
 * With initial metrics, the provider renders its children at once instead of waiting for a
 * measurement.
 */
const metrics = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 0, bottom: 0, left: 0, right: 0 },
};

interface KitProvidersProps {
  themeId?: string;
  onChangeTheme?(themeId: string): void;
  children?: ReactNode;
}

/** Provides everything that the kit's components need, without any stored state. */
export function KitProviders({ themeId = '1', onChangeTheme, children }: KitProvidersProps) {
  // Keeps the same object between renders, so that the context's readers render again only if the
  // theme or the callback changes.
  const manager = useMemo(
    () => ({
      themeId,
      isDark: themes.find(({ id }) => id === themeId)?.isDark,
      // Returns a promise even if no callback is given.
      onChangeTheme: async (id: string) => onChangeTheme?.(id),
    }),
    [themeId, onChangeTheme],
  );
  return (
    <Provider store={store}>
      <SafeAreaProvider initialMetrics={metrics}>
        <ThemeManagerContext value={manager}>{children}</ThemeManagerContext>
      </SafeAreaProvider>
    </Provider>
  );
}
