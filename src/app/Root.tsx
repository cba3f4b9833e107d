/*
 * Builds the component tree of the app, and delays most of it until the stored state is back in
 * the store. `PhoneScreen` and the store's provider render at once, while everything inside them
 * waits for `restored`. The theme is only known deep in the tree, so `DarkReporter` passes it back
 * up to `Root`, which derives the colours of `PhoneScreen` from it.
 */
import { useEffect, useState } from 'react';
import { I18nextProvider } from 'react-i18next';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { Provider } from 'react-redux';
import { logOutLocally } from '#/account/profile/handleLogout';
import { SiriShortcutsRunner } from '#/assistants/shortcuts/SiriShortcutsRunner';
import { ConnectionProvider } from '#/communication/ConnectionProvider';
import { ApiProvider } from '#/communication/cloud/api/ApiProvider';
import { SocketProvider } from '#/communication/SocketProvider';
import { DeviceStateProvider } from '#/control/DeviceStateProvider';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { i18n } from '#/i18n/i18n';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { defaultColors } from '#/platform/phoneLook';
import { MenuProvider } from '#/screens/home/menu/MenuProvider';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { ErrorBoundaryWrapper } from '#/ui/ErrorBoundaryWrapper';
import { ScrollProvider } from '#/ui/scroll/ScrollProvider';
import { SheetHost } from '#/ui/sheets/SheetHost';
import { readChosenSkin, ThemeProvider } from '#/ui/theme/ThemeProvider';
import { useThemeManager } from '#/ui/theme/themeManager';
import { AppLaunchManager } from './launch/AppLaunchManager';
import { Navigation } from './navigation/Navigation';
import { restored, store } from './store';

/**
 * Read once when this module loads, before the first render, so that the theme provider has the
 * skin from its first render on.
 */
const chosenSkin = readChosenSkin();

/** The order of the providers matters, because each may use the ones around it. */
export function Root() {
  // Undefined until `DarkReporter` has rendered, which needs the restored state. Until then,
  // `PhoneScreen` gets no colours, rather than those of a theme that may turn out to be wrong.
  const [isDark, setIsDark] = useState<boolean>();
  // While this is false, no screen can show or change state that is about to be replaced by the
  // stored one.
  const [isRestored, setIsRestored] = useState(false);
  useEffect(() => {
    // The empty dependency list makes this run once after mounting. If the state has already been
    // restored by then, the callback still runs, because a promise keeps its result.
    void restored.then(() => setIsRestored(true));
  }, []);
  return (
    <PhoneScreen colors={isDark === undefined ? undefined : defaultColors(isDark)}>
      <Provider store={store}>
        {isRestored && (
          <I18nextProvider i18n={i18n}>
            <ErrorBoundaryWrapper>
              <AlertProvider>
                <ApiProvider handleLogout={logOutLocally}>
                  <ThemeProvider chosenSkin={chosenSkin}>
                    <DarkReporter onChange={setIsDark} />
                    <ConnectionProvider>
                      <DeviceStateProvider>
                        <AppLaunchManager>
                          <SafeAreaProvider>
                            <SiriShortcutsRunner />
                            <ScrollProvider>
                              <SocketProvider>
                                <MenuProvider>
                                  <AudioColorProvider>
                                    <Navigation />
                                  </AudioColorProvider>
                                  <SheetHost />
                                </MenuProvider>
                              </SocketProvider>
                            </ScrollProvider>
                          </SafeAreaProvider>
                        </AppLaunchManager>
                      </DeviceStateProvider>
                    </ConnectionProvider>
                  </ThemeProvider>
                </ApiProvider>
              </AlertProvider>
            </ErrorBoundaryWrapper>
          </I18nextProvider>
        )}
      </Provider>
    </PhoneScreen>
  );
}

/** Reports whether the theme is dark. The phone's own dialogs are outside the theme provider, but have to match it. */
function DarkReporter({ onChange }: { onChange(isDark?: boolean): void }) {
  const { isDark } = useThemeManager();
  // An effect is needed because `onChange` sets the state of `Root`, which React doesn't allow
  // while another component renders. `setIsDark` stays the same function between renders, so the
  // new render of `Root` doesn't cause another report.
  useEffect(() => onChange(isDark), [isDark, onChange]);
  return null;
}
