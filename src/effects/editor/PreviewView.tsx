import { memo, useId } from 'react';
import { useWindowDimensions, View } from 'react-native';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useEffectState } from './EffectProvider';
import { getPreviewStops } from './getPreviewStops';

/** The colours of an effect as a vertical bar. Time runs from top to bottom. */
export const PreviewView = memo(function PreviewView({ top }: { top: number }) {
  const [styles, { size }] = useTheme(sheet);
  const steps = useEffectState(({ colorEffects }) => colorEffects);
  const window = useWindowDimensions();
  const id = useId();
  const stops = getPreviewStops(steps);
  if (stops.length === 0) return null;

  const width = (window.width - 4 * size.horizontal) * 0.06;
  const height = Math.min(window.height - 240, steps.length * 90 + 100);
  return (
    <View style={[styles.bar, { top, width, height }]}>
      <Svg width="100%" height="100%">
        <Defs>
          <LinearGradient id={id} x1="0" y1="0" x2="0" y2="1">
            {stops.map(({ at, color }, index) => (
              <Stop key={index} offset={at} stopColor={color} />
            ))}
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
});

const sheet = createThemedStyles(({ size }) => ({
  bar: { position: 'absolute', right: 0, borderRadius: size.m, overflow: 'hidden', pointerEvents: 'none' },
}));
