import { useMemo } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AnimationPlayer } from '#/platform/animationPlayer';
import type { ColorFilter, LottieDocument } from './AnimationSource';

interface AnimationViewProps {
  source: LottieDocument;
  /** While false the animation rests on its first frame. */
  autoPlay?: boolean;
  loop?: boolean;
  speed?: number;
  /** Paints whole root layers; a filter for a layer that the document lacks changes nothing. */
  colorFilters?: readonly ColorFilter[];
  /** Asks to draw on the processor where the phone offers the choice; a browser does not. */
  software?: boolean;
  /** The view is 208 square unless its style says otherwise; the animation covers it, centred. */
  style?: StyleProp<ViewStyle>;
}

/** Plays an animation of the index. The settings may change while it runs. */
export function AnimationView({
  source,
  autoPlay = true,
  loop = true,
  speed = 1,
  colorFilters,
  style,
}: AnimationViewProps) {
  const paints = useMemo(
    () => new Map(colorFilters?.map(({ keypath, color }) => [keypath, color])),
    [colorFilters],
  );
  return (
    <View style={[styles.view, style]}>
      <AnimationPlayer document={source} autoPlay={autoPlay} loop={loop} speed={speed} paints={paints} />
    </View>
  );
}

const styles = StyleSheet.create({
  view: { width: 208, height: 208, overflow: 'hidden' },
});
