import { useMemo } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AnimationPlayer } from '#/platform/animationPlayer';
import type { ColorFilter, LottieDocument } from './AnimationSource';

interface AnimationViewProps {
  source: LottieDocument;
  /** While false, the animation shows its first frame. */
  autoPlay?: boolean;
  loop?: boolean;
  speed?: number;
  /** Paints whole root layers. Filters for layers that the document doesn't have are ignored. */
  colorFilters?: readonly ColorFilter[];
  /** Requests rendering on the CPU. Has no effect in a browser. */
  software?: boolean;
  /** By default, the view is 208 pixels wide and high. The animation is centred and covers the whole view. */
  style?: StyleProp<ViewStyle>;
}

/** The props can change while the animation is playing. */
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
