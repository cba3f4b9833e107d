/*
 * Draws the Music Sync card in two layers: a wordmark or a status message at the back, and the
 * moving wave in front. Store, connection and audio colour are read by the small components that
 * need them, so the fast changes of the colour don't render the whole card. A press on the card
 * only changes the display style in the store, which both the wordmark and the wave follow.
 */
import { memo, type ReactNode, useId, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Pressable, View } from 'react-native';
import { useSelector } from 'react-redux';
import { rgbToHex } from '#/core/colors/colorTexts';
import { dispatch } from '#/core/store/storeAccess';
import {
  getIsMusicActiveEnabledAndSupported,
  getIsMusicEnabled,
  getIsMusicSyncSupported,
  getMusicSyncDisplayStyle,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { isConnectedToWifi } from '#/devices/wifiSlice';
import { useAudioColorState } from '#/effects/musicSync/AudioColorProvider';
import { MusicSyncBack, MusicSyncWaveIcon } from '#/icons';
import { OverlayContainer } from '#/ui/OverlayContainer';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useLandscapeLayout } from '#/ui/useLandscapeLayout';
import { MusicSyncBackUnsupported } from './MusicSyncBackUnsupported';
import { useMusicSyncLocalConnectionStatus } from './useMusicSyncDevices';

/** Shows a coloured wave that follows the music, or why Music Sync can't run. A tap changes the look of the wave. */
export function MusicSyncCard() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // Links the card to the content of its back layer, so that screen readers announce the status as
  // the card's description.
  const statusId = useId();
  const isLandscape = useLandscapeLayout();
  const isReady = useIsReady();
  // A ready card keeps its ratio of 1.5, so 300 px of width give 200 px of height, but landscape
  // limits it to 140 px. Otherwise it may grow with its message. The view with the status id uses
  // `display: contents` so that it adds no box to the layout.
  return (
    <ShadowWrapper>
      <Pressable
        accessibilityLabel={t('music_sync:headline')}
        aria-describedby={statusId}
        style={[
          styles.card,
          isReady ? isLandscape && styles.lowCard : [styles.note, isLandscape && styles.lowNote],
        ]}
        onPress={() => dispatch(musicSyncActions.toggleDisplayState())}
      >
        <OverlayContainer
          containerStyle={[styles.layers, isReady && styles.waves]}
          backViewStyle={styles.back}
          back={
            <View nativeID={statusId} style={{ display: 'contents' }}>
              {isReady ? <OverlayBack /> : <MusicSyncBackUnsupported />}
            </View>
          }
          front={<OverlayFront />}
          frontViewStyle={styles.front}
        />
      </Pressable>
    </ShadowWrapper>
  );
}

/**
 * Doesn't ask whether Music Sync is running. A ready card can therefore show the wordmark without
 * a wave.
 */
function useIsReady(): boolean {
  const isEnabled = useSelector(getIsMusicEnabled);
  const isSupported = useSelector(getIsMusicSyncSupported);
  const isOnWifi = useSelector(isConnectedToWifi);
  const { hasLocalConnected, isFeatureAvailable } = useMusicSyncLocalConnectionStatus();
  return isFeatureAvailable && isSupported && isEnabled && isOnWifi && hasLocalConnected;
}

/**
 * Reads the audio colour itself and receives the card as `children`. When only the colour changes,
 * `children` is still the same element, so React doesn't render the card again for the sake of its
 * shadow.
 */
function ShadowWrapper({ children }: { children: ReactNode }) {
  const [styles, { cardSecondary }] = useTheme(sheet);
  const { calculatedColor } = useAudioColorState();
  const isRunning = useSelector(getIsMusicActiveEnabledAndSupported);
  const color = useSelector(isConnectedToWifi) ? rgbToHex(calculatedColor, '#000') : cardSecondary;
  return <View style={[styles.frame, isRunning && { boxShadow: `0 0 25px ${color}` }]}>{children}</View>;
}

/**
 * `flip` is drawn again only when `hueValue` changes, so other renders don't make the wave jump.
 * With a value of 0.5, it is -1 if the random number exceeds 0.25, which is three times out of
 * four. With 1, it is practically always -1.
 */
function OverlayFront() {
  const [styles] = useTheme(sheet);
  const color = useAudioColorState();
  const displayStyle = useSelector(getMusicSyncDisplayStyle);
  const isRunning = useSelector(getIsMusicActiveEnabledAndSupported);
  const { hasLocalConnected } = useMusicSyncLocalConnectionStatus();
  const isOnWifi = useSelector(isConnectedToWifi);
  // `hueValue` is the volume. The louder the music, the more often the wave jumps to the right instead of the left.
  const flip = useMemo(() => (2 * Math.random() + (color.hueValue || 1) - 1 > 0 ? -1 : 1), [color.hueValue]);
  // Has to stay below the hooks, since React needs them to run in the same order at each render,
  // even when no wave is shown.
  if (!isOnWifi || !hasLocalConnected || !isRunning || color.lowSignal) return null;
  // Both waves share the flip and the colour, so they jump together and differ only in their
  // colour step.
  const wave = (colorStep: number) => (
    <MusicSyncWaveIcon flip={flip} selectedColor={color} colorStep={colorStep} displayStyle={displayStyle} />
  );
  // The front wave's step depends on the display style: style 1 gives 6 + 1 = 7, while the back
  // wave stays at 3.
  return <OverlayContainer containerStyle={styles.waves} back={wave(3)} front={wave(6 + displayStyle)} />;
}

/** The wordmark behind the wave. It doesn't use the music's colour, which would render it many times a second. */
const OverlayBack = memo(function OverlayBack() {
  const [styles, , { isDark }] = useTheme(sheet);
  const displayStyle = useSelector(getMusicSyncDisplayStyle);
  const isRunning = useSelector(getIsMusicActiveEnabledAndSupported);
  // While Music Sync runs, the opacity is drawn between 0.01 and 0.1 at each render; a random 0.5
  // gives 0.055. As the component takes no props, `memo` keeps renders of the card from changing
  // it, which would make the wordmark flicker.
  return (
    <View style={[styles.wordmark, { height: displayStyle === 1 ? 150 : 50 }]}>
      <MusicSyncBack
        active={isRunning}
        iconColor={isDark ? '#fff' : '#000'}
        opacity={isRunning ? 0.01 + Math.random() * 0.09 : 0.2}
      />
    </View>
  );
});

/**
 * `front` covers the whole card but lets presses through, so that a link in the status message
 * behind it can still be pressed.
 */
const sheet = createThemedStyles(({ cardSecondary }) => ({
  frame: { borderRadius: 20 },
  card: {
    width: '100%',
    aspectRatio: 1.5,
    borderRadius: 20,
    overflow: 'hidden',
    backgroundColor: cardSecondary,
  },
  // Leaves room on the screen for the switch below the card.
  lowCard: { maxHeight: 140 },
  // Lets the card grow with its text, since enlarged texts may not fit its aspect ratio.
  note: { minHeight: 'auto', overflow: 'visible' },
  lowNote: { aspectRatio: 'auto' },
  layers: { flexGrow: 1 },
  back: { width: '100%' },
  front: { inset: 0, pointerEvents: 'none' },
  waves: { width: '100%', height: '100%', overflow: 'hidden' },
  wordmark: { alignItems: 'center', justifyContent: 'center' },
}));
