/*
 * Turns the current audio colour into filters that tint the note's animation. It is a default
 * export because DiscoBall loads it on demand by that name.
 */
import { useMemo } from 'react';
import { AnimationView } from '#/animations/AnimationView';
import { getSingleColorFilters } from '#/animations/colorFilters';
import { MUSIC_SYNC_NOTE } from '#/animations/musicNote';
import { rgbToHex } from '#/core/colors/colorTexts';
import { useAudioColorState } from '#/effects/musicSync/AudioColorProvider';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** An animated note in the colour that Music Sync has calculated from the sound. */
export default function MusicNote() {
  const [styles, { primary }] = useTheme(sheet);
  const { calculatedColor } = useAudioColorState();
  const color = rgbToHex(calculatedColor, primary);
  // Depends on the colour as text, which compares by value. New filters are made only when the
  // colour really differs, not at each render.
  const colorFilters = useMemo(() => getSingleColorFilters(MUSIC_SYNC_NOTE, color), [color]);
  return <AnimationView source={MUSIC_SYNC_NOTE} colorFilters={colorFilters} style={styles.note} />;
}

const sheet = createThemedStyles(({ size }) => ({ note: { width: size.xxl, height: size.xxl } }));
