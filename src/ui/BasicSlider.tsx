import { useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { ControlName } from './controlName';
import { useFocusRing } from './focusRing';
import { Gradient } from './Gradient';
import { handlesSidewaysDrags } from './gestures';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';
import { useSliding } from './useSliding';

const THUMB = 28;
const TRACK = 12;

interface BasicSliderProps {
  minimumValue?: number;
  maximumValue?: number;
  step?: number;
  value: number;
  thumbTintColor?: string;
  /** Colours at the minimum and at the maximum end. */
  linearBackgroundColors?: readonly [string, string];
  /** A tap on the track moves the thumb there. */
  allowTouchTrack?: boolean;
  onValueChange?(value: number): void;
  onSlidingComplete?(value: number): void;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}

export function BasicSlider(props: BasicSliderProps) {
  const { t } = useTranslation();
  const [, colors] = useTheme(defaultStyleSheetFactory);
  const nameAround = useContext(ControlName);
  const focusRing = useFocusRing();
  const { knob, areaProps, measureBar } = useSliding(
    {
      value: props.value,
      min: props.minimumValue ?? 0,
      max: props.maximumValue ?? 1,
      step: props.step ?? 0,
      onlyByKnob: !props.allowTouchTrack,
      onChange: props.onValueChange,
      onRelease(value) {
        props.onValueChange?.(value); // a tap moves the thumb as well
        props.onSlidingComplete?.(value);
      },
      throttleTime: 0,
    },
    THUMB / 2,
  );
  const [start, end] = props.linearBackgroundColors ?? [colors.sliderBackground.active, colors.primary];
  const left = knob.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] });

  return (
    <View
      {...areaProps}
      accessibilityLabel={props.accessibilityLabel ?? nameAround ?? t('spoken:slider')}
      style={[styles.area, handlesSidewaysDrags, focusRing, props.style]}
    >
      <View style={styles.track}>
        <Gradient start={start} end={end} />
      </View>
      <View style={styles.thumbWay} onLayout={measureBar}>
        <Animated.View
          style={[styles.thumb, { left, backgroundColor: props.thumbTintColor ?? colors.bubble }]}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  area: { height: 44, borderRadius: 8, justifyContent: 'center' },
  track: { height: TRACK, borderRadius: TRACK / 2, overflow: 'hidden', pointerEvents: 'none' },
  thumbWay: {
    position: 'absolute',
    left: THUMB / 2,
    right: THUMB / 2,
    height: THUMB,
    pointerEvents: 'none',
  },
  thumb: {
    width: THUMB,
    height: THUMB,
    marginLeft: -THUMB / 2,
    borderRadius: THUMB / 2,
    borderWidth: 3,
    borderColor: 'white',
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.35)',
  },
});
