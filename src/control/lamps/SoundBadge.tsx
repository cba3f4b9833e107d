import { useTranslation } from 'react-i18next';
import { StyleSheet } from 'react-native';
import type { NatureSound } from '#/core/appConfig/AppConfig';
import { PauseIcon, PlayIcon, Sound } from '#/icons';
import { AnimatedIcon } from '#/ui/AnimatedIcon';
import { getSoundTitle } from '#/ui/sounds/natureSoundPlayer';
import { useTrackPlayer } from '#/ui/sounds/useTrackPlayer';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

interface SoundBadgeProps {
  sound: NatureSound;
  /** Whether the scene is active. The badge then also shows what a press does. */
  isActive?: boolean;
}

/** Shows that a scene has a sound. A press plays or pauses it. */
export function SoundBadge({ sound, isActive }: SoundBadgeProps) {
  const { t } = useTranslation();
  const [, { primary, button }] = useTheme(defaultStyleSheetFactory);
  const { activeTrack, isPlaying, startPlayback, pausePlayback } = useTrackPlayer();
  const Action = isPlaying ? PauseIcon : PlayIcon;
  // A press pauses whatever is playing, so the label names that sound, even if it is another scene's.
  const name = (isPlaying && activeTrack?.title) || getSoundTitle(sound);
  return (
    <AnimatedIcon
      accessibilityLabel={t(isPlaying ? 'spoken:pause_it' : 'spoken:play_it', { name })}
      onPress={() => (isPlaying ? pausePlayback() : startPlayback(sound))}
      reach={8}
      pressableStyle={styles.place}
      containerStyle={[styles.badge, { width: isActive ? 56 : 28, backgroundColor: primary }]}
    >
      <Sound iconColor={button.text} />
      {isActive && <Action iconColor={button.text} />}
    </AnimatedIcon>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', top: 10, left: 10 },
  badge: { height: 28, borderRadius: 14, flexDirection: 'row', gap: 4 },
});
