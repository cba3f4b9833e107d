import { useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { ControlNameContext } from './controlName';
import { useFocusRing } from './focusRing';
import { Gradient } from './Gradient';
import { handlesSidewaysDrags } from './gestures';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';
import { useSlider } from './useSlider';

const THUMB_SIZE = 28;
const TRACK_HEIGHT = 12;

interface BasicSliderProps {
  minimumValue?: number;
  maximumValue?: number;
  step?: number;
  value: number;
  thumbTintColor?: string;
  /** The track's colours at the minimum and at the maximum. */
  linearBackgroundColors?: readonly [string, string];
  /** Whether a tap on the track moves the thumb there. */
  allowTouchTrack?: boolean;
  onValueChange?(value: number): void;
  onSlidingComplete?(value: number): void;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}

export function BasicSlider(props: BasicSliderProps) {
  const { t } = useTranslation();
  const [, colors] = useTheme(defaultStyleSheetFactory);
  const rowLabel = useContext(ControlNameContext);
  const focusRing = useFocusRing();
  const { knob, areaProps, measureBar } = useSlider(
    {
      value: props.value,
      min: props.minimumValue ?? 0,
      max: props.maximumValue ?? 1,
      step: props.step ?? 0,
      ignoresTrackTouches: !props.allowTouchTrack,
      onChange: props.onValueChange,
      onRelease(value) {
        props.onValueChange?.(value); // not called yet if the user has only tapped
        props.onSlidingComplete?.(value);
      },
      throttleTime: 0,
    },
    THUMB_SIZE / 2,
  );
  const [start, end] = props.linearBackgroundColors ?? [colors.sliderBackground.active, colors.primary];
  const left = knob.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] });

  return (
    <View
      {...areaProps}
      accessibilityLabel={props.accessibilityLabel ?? rowLabel ?? t('spoken:slider')}
      style={[styles.area, handlesSidewaysDrags, focusRing, props.style]}
    >
      <View style={styles.track}>
        <Gradient start={start} end={end} />
      </View>
      <View style={styles.thumbTrack} onLayout={measureBar}>
        <Animated.View
          style={[styles.thumb, { left, backgroundColor: props.thumbTintColor ?? colors.bubble }]}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  area: { height: 44, borderRadius: 8, justifyContent: 'center' },
  track: { height: TRACK_HEIGHT, borderRadius: TRACK_HEIGHT / 2, overflow: 'hidden', pointerEvents: 'none' },
  thumbTrack: {
    position: 'absolute',
    left: THUMB_SIZE / 2,
    right: THUMB_SIZE / 2,
    height: THUMB_SIZE,
    pointerEvents: 'none',
  },
  thumb: {
    width: THUMB_SIZE,
    height: THUMB_SIZE,
    marginLeft: -THUMB_SIZE / 2,
    borderRadius: THUMB_SIZE / 2,
    borderWidth: 3,
    borderColor: 'white',
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.35)',
  },
});
