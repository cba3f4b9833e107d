/*
 * Shows a note as a button, still or animated depending on whether Music Sync is running, and
 * opens either Music Sync or its welcome screen.
 */
import { lazy, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import {
  getIsMusicActiveEnabledAndSupported,
  getWelcomeScreenSkipState,
} from '#/devices/effects/musicSyncSlice';
import { MusicNoteIcon } from '#/icons';
import { lazyScreen } from '#/ui/navigation/lazyScreen';
import { Touchable } from '#/ui/Touchable';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

const lazyNote = lazyScreen(() => import('./MusicNote'), 'default');
/**
 * React's `lazy` expects a module with a default export, but `load` returns the component itself,
 * so it is wrapped again.
 */
const MusicNote = lazy(async () => ({ default: await lazyNote.load() }));

function openMusicSync(): void {
  // Reads the state at the time of the press, so the button needn't render again when the welcome
  // setting changes.
  const state = getState();
  const skipsWelcome = getIsMusicActiveEnabledAndSupported(state) || getWelcomeScreenSkipState(state);
  navigate(skipsWelcome ? ModalRoute.MUSIC_SYNC : ModalRoute.WELCOME_MUSIC_SYNC);
}

/** The button that opens Music Sync. Its animation is loaded only when Music Sync is running. */
export function DiscoBall() {
  const { t } = useTranslation();
  const [, { text, size }] = useTheme(defaultStyleSheetFactory);
  const isRunning = useSelector(getIsMusicActiveEnabledAndSupported);
  // Also stands in while the animation loads, so the button doesn't go blank when Music Sync
  // starts.
  const staticIcon = <MusicNoteIcon size={size.xxl} iconColor={text} />;
  return (
    <Touchable reach={6} accessibilityLabel={t('music_sync:overline')} onPress={openMusicSync}>
      {isRunning ? (
        <Suspense fallback={staticIcon}>
          <MusicNote />
        </Suspense>
      ) : (
        staticIcon
      )}
    </Touchable>
  );
}
