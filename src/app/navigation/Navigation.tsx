import { NavigationContainer } from '@react-navigation/native';
import { useEffect, useLayoutEffect, useMemo } from 'react';
import { StatusBar, StyleSheet } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import Toast from 'react-native-toast-message';
import { useSelector } from 'react-redux';
import { getEmailConfirmed, getLoading, isLoggedIn } from '#/core/account/accountSlice';
import { getConfig, getThemeById } from '#/core/appSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useAdmin } from '#/core/useAdmin';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { musicSyncPublisher } from '#/effects/musicSync/MusicSyncPublisher';
import { useTranslationUpdates } from '#/i18n/useTranslationUpdates';
import { onBackKey } from '#/platform/backKey';
import { toastConfig } from '#/ui/alerts/toastConfig';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { LazyScreenView } from '#/ui/navigation/LazyScreenView';
import { type LazyScreen, lazyScreen } from '#/ui/navigation/lazyScreen';
import { useSetupPlayer } from '#/ui/sounds/useTrackPlayer';
import { useThemeManager } from '#/ui/theme/themeManager';
import { ibmWeights } from '#/ui/theme/typography';
import { EnvironmentMark } from './EnvironmentMark';
import { RootNavigator } from './RootNavigator';
import { useScreenFocus } from './useScreenFocus';
import { useUserData } from './useUserData';

const introNavigator = lazyScreen(() => import('#/account/IntroNavigator'), 'IntroNavigator');
const verifyNavigator = lazyScreen(() => import('./VerifyNavigator'), 'VerifyNavigator');
/** Only rendered after `Navigation` itself, so that the search for devices begins before the screens are rendered. */
const rootNavigator = lazyScreen(async () => ({ RootNavigator }), 'RootNavigator');

/** In pixels. Leaves room for the tab bar, or for the buttons that some screens have in its place. */
const TOAST_BOTTOM = 100;

export function Navigation() {
  const { bottom } = useSafeAreaInsets();
  const theme = useNavigationTheme();
  const navigator = useNavigatorOfAccount();
  useUserData();
  useScreenFocus();
  useTranslationUpdates();
  const setupPlayer = useSetupPlayer();
  useEffect(() => void setupPlayer(), [setupPlayer]);
  useEffect(() => {
    musicSyncPublisher.init();
    // Music Sync may be stored as active, but it ended with the last run of the app.
    dispatch(musicSyncActions.setIsActive(false));
  }, []);
  const { isAdmin } = useAdmin();
  // The newest handler is called first, so those of the screens, which are added later, take precedence.
  useLayoutEffect(() => onBackKey(goBack), []);

  return (
    <GestureHandlerRootView style={styles.screen}>
      <NavigationContainer
        ref={navigationRef}
        theme={theme}
        navigationInChildEnabled
        documentTitle={{ enabled: false }}
      >
        <StatusBar translucent backgroundColor="transparent" />
        <LazyScreenView screen={navigator} />
        {isAdmin && <EnvironmentMark />}
        <Toast
          config={toastConfig}
          // The library renders a hidden toast from the start. With its default type, that toast would be an empty tab
          // stop for the keyboard.
          type={CUSTOM_TOAST_VARIANTS.SUCCESS}
          position="bottom"
          bottomOffset={bottom + TOAST_BOTTOM}
        />
      </NavigationContainer>
    </GestureHandlerRootView>
  );
}

/**
 * Returns the navigator for the account's status. During a login, the token is already set, but the login screen has to
 * stay until the user's data has loaded.
 */
function useNavigatorOfAccount(): LazyScreen {
  const isConfirmed = useSelector(getEmailConfirmed);
  const isLoading = useSelector(getLoading);
  if (!useSelector(isLoggedIn) || isLoading) return introNavigator;
  return isConfirmed ? rootNavigator : verifyNavigator;
}

const font = (weight: keyof typeof ibmWeights) =>
  ({ fontFamily: ibmWeights[weight].fontFamily, fontWeight: '400' }) as const;

/** The fonts of texts that the navigators render themselves, such as the numbers on the tabs. */
const fonts = {
  regular: font('regular'),
  medium: font('medium'),
  bold: font('semibold'),
  heavy: font('bold'),
};

function useNavigationTheme() {
  const { themeId } = useThemeManager();
  const config = useSelector(getConfig);
  return useMemo(() => ({ ...getThemeById(themeId)(getState()), fonts }), [themeId, config.themes]);
}

function goBack(): boolean {
  if (!navigationRef.isReady() || !navigationRef.canGoBack()) return false;
  navigationRef.goBack();
  return true;
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
