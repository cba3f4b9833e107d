import { Text, View } from 'react-native';
import { readFontScale } from '#/platform/fontScale';
import { RowFocusRing } from '#/ui/focusRing';
import { Gradient } from '#/ui/Gradient';
import { handlesSidewaysDrags } from '#/ui/gestures';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import { SLIDER_HIT_SLOP, type SlidingProps, useSlider } from '#/ui/useSlider';
import { SLIDER_HEIGHT } from './Slider';
import { SliderKnob } from './SliderKnob';

/** Wide enough for the value in the user's text size. */
const labelWidth = () => 60 * readFontScale();
const END = SLIDER_HEIGHT / 2;

export interface CustomSliderProps extends SlidingProps {
  gradientStart?: string;
  gradientEnd?: string;
  accessibilityLabel?: string;
}

/**
 * A slider for the colour temperature, with the value in kelvin next to it. The slider's range contains only what all
 * lamps of a group support, so the value may be outside the range. The value is 0 if no lamp is connected.
 */
export function CustomSlider({
  gradientStart = '#F28C2A',
  gradientEnd = '#FFFFFF',
  accessibilityLabel,
  min = 2700,
  max = 6500,
  step = 0,
  ...rest
}: CustomSliderProps) {
  const [styles, { cardSecondary }] = useTheme(sheet);
  const sliding = useSlider({ ...rest, min, max, step, clampsToRange: true }, labelWidth() + END);
  const { knob, isSliding, shown } = sliding;
  const value = shown === undefined ? '' : String(Math.round(shown));

  return (
    <View
      {...sliding.areaProps}
      accessibilityLabel={accessibilityLabel}
      accessibilityValue={{ ...sliding.areaProps.accessibilityValue, text: value && `${value} K` }}
      style={[styles.area, handlesSidewaysDrags]}
    >
      <View style={styles.reach} />
      <View style={styles.label}>
        {!isSliding && <Text style={styles.value}>{value}</Text>}
        {!isSliding && <Text style={styles.unit}>K</Text>}
      </View>
      <View style={styles.gradient}>
        <Gradient start={gradientStart} end={gradientEnd} />
      </View>
      <View style={styles.bar} onLayout={sliding.measureBar}>
        <SliderKnob
          position={knob}
          text={isSliding ? value : undefined}
          color={cardSecondary}
          borderColor={cardSecondary}
        />
      </View>
      <RowFocusRing />
    </View>
  );
}

const sheet = createThemedStyles(({ size, text }) => ({
  area: {
    alignSelf: 'stretch',
    height: SLIDER_HEIGHT,
    flexDirection: 'row',
    borderRadius: size.borderRadius,
  },
  reach: SLIDER_HIT_SLOP,
  label: {
    width: labelWidth(),
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    pointerEvents: 'none',
  },
  value: { ...ibmWeights.medium, fontSize: 13, color: text },
  unit: { ...ibmWeights.regular, fontSize: 13, color: text },
  gradient: {
    flex: 1,
    overflow: 'hidden',
    borderRadius: size.borderRadius,
    // Without a border, the white end would be invisible on a white card.
    borderWidth: 1,
    borderColor: 'rgba(0, 0, 0, 0.12)',
    pointerEvents: 'none',
  },
  bar: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: labelWidth() + END,
    right: END,
    pointerEvents: 'none',
  },
}));
