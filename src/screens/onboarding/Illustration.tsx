/*
 * Plays one of a fixed set of animations, recoloured for the current theme. The name selects both
 * the source and its colour filters, so the two belong together.
 */
import { StyleSheet } from 'react-native';
import {
  CONNECT,
  CONNECT_VACUUM,
  ENJOY,
  type FilteredAnimation,
  getColorFilters,
  MAP,
  NO_DEVICE,
  SEARCH,
} from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

/**
 * `satisfies` checks that each name has colour filters, yet keeps the exact keys, from which the
 * type of `name` is derived.
 */
const sources = { CONNECT, CONNECT_VACUUM, ENJOY, MAP, NO_DEVICE, SEARCH } satisfies Partial<
  Record<FilteredAnimation, unknown>
>;

/** An animation in the colours of the theme. */
export function Illustration({ name }: { name: keyof typeof sources }) {
  const [, colors] = useTheme(defaultStyleSheetFactory);
  return (
    <AnimationView
      source={sources[name]}
      colorFilters={getColorFilters(name, colors)}
      style={styles.centred}
    />
  );
}

const styles = StyleSheet.create({ centred: { alignSelf: 'center' } });
