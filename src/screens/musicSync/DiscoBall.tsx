import { lazy, Suspense, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import {
  getIsMusicActiveEnabledAndSupported,
  getWelcomeScreenSkipState,
} from '#/devices/effects/musicSyncSlice';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

const MusicNote = lazy(() => import('./MusicNote'));

/** By then the home has been drawn, and the player of animations slows nothing down. */
const SHOW_AFTER = 1000;

function openMusicSync(): void {
  const state = getState();
  const knowsIt = getIsMusicActiveEnabledAndSupported(state) || getWelcomeScreenSkipState(state);
  navigate(knowsIt ? ModalRoute.MUSIC_SYNC : ModalRoute.WELCOME_MUSIC_SYNC);
}

/** The way to the music, in the colour of the music. */
export function DiscoBall() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [isReady, setIsReady] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setIsReady, SHOW_AFTER, true);
    return () => clearTimeout(timer);
  }, []);
  return (
    <Touchable reach={6} accessibilityLabel={t('music_sync:overline')} onPress={openMusicSync}>
      <View style={styles.note}>
        <Suspense>{isReady && <MusicNote />}</Suspense>
      </View>
    </Touchable>
  );
}

const sheet = createThemedStyles(({ size }) => ({ note: { width: size.xxl, height: size.xxl } }));
