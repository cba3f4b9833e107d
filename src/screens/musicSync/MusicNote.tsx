import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { AnimationView } from '#/animations/AnimationView';
import { getSingleColorFilters } from '#/animations/colorFilters';
import { MUSIC_SYNC_NOTE } from '#/animations/musicNote';
import { rgbToHex } from '#/core/colors/colorTexts';
import { getIsMusicActiveEnabledAndSupported } from '#/devices/effects/musicSyncSlice';
import { useAudioColorState } from '#/effects/musicSync/AudioColorProvider';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** Hops while the music plays. */
export default function MusicNote() {
  const [styles, { primary, text }] = useTheme(sheet);
  const isRunning = useSelector(getIsMusicActiveEnabledAndSupported);
  const { calculatedColor } = useAudioColorState();
  const color = isRunning ? rgbToHex(calculatedColor, primary) : text;
  const colorFilters = useMemo(() => getSingleColorFilters(MUSIC_SYNC_NOTE, color), [color]);
  return (
    <AnimationView
      source={MUSIC_SYNC_NOTE}
      autoPlay={isRunning}
      colorFilters={colorFilters}
      style={styles.note}
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({ note: { width: size.xxl, height: size.xxl } }));
